// Hints for players who hesitate, get stuck or miss something:
//   task_hints.h     where the player can work on a quest's task, and where lamplight comes from
//   hesitation.h     arrows that appear when the player hesitates
//   first_finds.cpp  arrows over new pieces that are ready to use, and over pieces for a wonder
//   merge_hints.cpp  merging five pieces makes two; why a drop has merged nothing; what a tapped piece is for
//   out_of_reach.cpp after a tap on a piece out of reach: an arrow over the obstacle to clear first
//   fog_in_reach.cpp moves the camera to a fog that the player can clear now
#pragma once
#include "board/board_controller.h"

void AddHints(BoardController& board);  // Adds all hints to the board. Call after WorkersComponent was added.

// The components that AddHints() adds to the board.
std::shared_ptr<IECSComponent> NewFirstFinds();
std::shared_ptr<IECSComponent> NewFinestHouses();
std::shared_ptr<IECSComponent> NewMergeHints();
std::shared_ptr<IECSComponent> NewIdleTaps();
std::shared_ptr<IECSComponent> NewWrongMerges();
std::shared_ptr<IECSComponent> NewOutOfReach();
std::shared_ptr<IECSComponent> NewLamplightHint();
std::shared_ptr<IECSComponent> NewFogInReach();
