// Puts the game's board together and registers it as the first one: what every board needs, in the order in which its
// parts find each other and in which their systems run. Filling it with pieces is the field's work; what else a player
// would name joins it in main_scene.cpp.
#pragma once
#include "pieces/piece_builders.h"

class CameraManipulator;

PieceBuilders BuildAllPieces();  // of the whole game: here a feature adds the builders of its own

// The template of each piece type and of each kind of view, by its id.
OrderedMap<int, std::string> LoadElementsResources();

BoardController& AssembleBoard(CameraManipulator& camera, PieceBuilders builders);
