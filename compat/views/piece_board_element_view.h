#pragma once
#include "render/piece_board_element_view.h"
