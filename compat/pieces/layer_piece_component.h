#pragma once
#include "board/layer_piece_component.h"
