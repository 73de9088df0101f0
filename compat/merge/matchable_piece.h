#pragma once
#include "pieces/matchable_piece.h"
