// Builds the pieces of seasons. When their season is over, the player can sell them for silver light or coins.
#pragma once
#include "pieces/piece_builders.h"

void AddSeasonalPieces(PieceBuilders& builders);
