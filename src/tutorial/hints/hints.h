// Helping hands: they come when somebody hesitates, never while she is busy.
//   task_hints.h     "Find" on a quest's card, and where lamplight comes from
//   hesitation.h     when she hesitates, for those that nobody asked for
//   first_finds.cpp  an arrow over what the player gets for the first time, and over houses for a wonder
//   merge_hints.cpp  five make two; why a drop merged nothing; and what pieces are for that a tap does nothing to
//   out_of_reach.cpp what to clear first
//   fog_in_reach.cpp the fog that her lamplight lifts now
#pragma once
#include "board/board_controller.h"

void AddHints(BoardController& board);  // once it can draw

// The parts of the board that give them.
std::shared_ptr<IECSComponent> NewFirstFinds();
std::shared_ptr<IECSComponent> NewFinestHouses();
std::shared_ptr<IECSComponent> NewMergeHints();
std::shared_ptr<IECSComponent> NewIdleTaps();
std::shared_ptr<IECSComponent> NewWrongMerges();
std::shared_ptr<IECSComponent> NewOutOfReach();
std::shared_ptr<IECSComponent> NewLamplightHint();
std::shared_ptr<IECSComponent> NewFogInReach();
