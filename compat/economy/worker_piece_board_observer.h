#pragma once
#include "pieces/worker_piece_board_observer.h"
