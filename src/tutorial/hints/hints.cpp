#include "tutorial/hints/hints.h"
#include "tutorial/hints/task_hints.h"

void AddHints(BoardController& board) {
    for (auto make : {NewFirstFinds, NewFinestHouses, NewMergeHints, NewWrongMerges, NewOutOfReach, NewLamplightHint})
        board.RegisterComponent(make());
    TaskHintsService::SetManager(New<TaskHints>());
}
