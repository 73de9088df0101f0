#pragma once
#include "render/held_piece.h"
