#include "tutorial/hints/hints.h"
#include "tutorial/hints/hesitation.h"
#include "tutorial/hints/task_hints.h"

void AddHints(BoardController& board) {
    board.Add<HesitationArrows>();
    for (auto make : {NewFirstFinds, NewFinestHouses, NewMergeHints, NewIdleTaps, NewWrongMerges, NewOutOfReach,
                      NewLamplightHint, NewFogInReach})
        board.RegisterComponent(make());
    TaskHintsService::SetManager(New<TaskHints>());
}
