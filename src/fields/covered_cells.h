// The cells that nobody can use yet, because something lies over them: a fog, a silver mist, or a price.
#pragma once
#include "board/cell_set.h"

CellSet CoveredCells(int width, int height);
