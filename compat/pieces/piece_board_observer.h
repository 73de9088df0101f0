#pragma once
#include "board/piece_board_observer.h"
