// Collects the piece builders of this module: for buildings, beds, trees, mines and more.
#pragma once
#include "pieces/piece_builders.h"

PieceBuilders BuildWorldPieceBuilders();  // Includes the usual builders for all other types.
