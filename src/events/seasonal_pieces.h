// What a season brought, and is worth silver light or coins once it is over.
#pragma once
#include "pieces/piece_builders.h"

void AddSeasonalPieces(PieceBuilders& builders);
