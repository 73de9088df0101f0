// Cells that the player can't use yet: under fog, under silver mist, or on an island that isn't offered for sale yet.
#pragma once
#include "board/cell_set.h"

CellSet CoveredCells(int width, int height);
std::vector<BoardPosition> CellsNotYetForSale();

// Cells that always count as reachable, although no path leads to them: the middle of each island for sale, and the
// cell of the cheapest silver mist.
std::vector<BoardPosition> AlwaysReachableCells();
