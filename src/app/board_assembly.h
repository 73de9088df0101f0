// Puts the game's board together and registers it as the first one: which features a board has, in the order in which
// they find each other and in which their systems run. Filling the board with pieces is the field's work.
#pragma once
#include "pieces/piece_builders.h"

class CameraManipulator;

PieceBuilders BuildAllPieces();  // of the whole game: here a feature adds the builders of its own

// The template of each piece type and of each kind of view, by its id.
OrderedMap<int, std::string> LoadElementsResources();

BoardController& AssembleBoard(CameraManipulator& camera, PieceBuilders builders);
