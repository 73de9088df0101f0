// Creates the game's board with the components that every board needs, and registers it in BoardService. The order of
// the components matters: some look for earlier ones, and their systems run in this order. main_scene.cpp adds the
// components of single features; FieldControllerComponent then fills the board with pieces.
#pragma once
#include "pieces/piece_builders.h"

class CameraManipulator;

// Returns the builders of all piece types (board/piece_builder.h). A feature with pieces of its own adds its builders
// here.
PieceBuilders BuildAllPieceBuilders();

// Returns the template name of each view: by piece type, or by ViewType for views that aren't pieces.
OrderedMap<int, std::string> LoadElementsResources();

BoardController& AssembleBoard(CameraManipulator& camera, PieceBuilders builders);
