// Wonders and their plinths. A plinth takes the finest houses of its chain; with the last of them it can be built on.
// The wonder grows with whatever of its chain is dropped on it.
#pragma once
#include "pieces/piece_builders.h"

void AddWonders(PieceBuilders& builders);
