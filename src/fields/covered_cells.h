// The cells that nobody can use yet, because something lies over them: a fog, a silver mist, or a price.
#pragma once
#include "board/cell_set.h"

CellSet CoveredCells(int width, int height);
std::vector<BoardPosition> ClosedCells();  // those that nobody is offered yet: islands for sale

// Those of them that open by themselves, however the player gets there: the middles of the islands for sale, and the
// first one under silver mist.
std::vector<BoardPosition> OpenByItself();
