#pragma once
#include "board/multicellular_piece_board_observer.h"
