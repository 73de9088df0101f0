// The builders of the pieces that do something: buildings, beds ...
#pragma once
#include "pieces/piece_builders.h"

PieceBuilders BuildWorldPieces();  // with those of all other pieces
