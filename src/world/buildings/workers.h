// Shortcuts to the builders of the current board (economy/workers.h). Each job is identified by its cell. On boards
// without builders, Get() always succeeds.
#pragma once
#include "board/board_events.h"
#include "board/first_board.h"
#include "economy/workers.h"

struct Workers {
    static bool Get(BoardPosition job, Handle<TimerComponent> timer) {
        const auto all = All();
        return !all || all->Get(job, timer);
    }
    static bool Return(BoardPosition job) {  // Frees the builder after the work, and notifies quests.
        if (!All() || !All()->Return(job)) return false;
        FirstBoard()->Events().Raise(WorkerUsed{});
        return true;
    }
    static void CancelJob(BoardPosition job) {  // Frees the builder of a cancelled job. Quests aren't notified.
        if (All()) All()->Return(job);
    }
    static bool Init(BoardPosition job, Handle<TimerComponent> timer) { return All() && All()->Init(job, timer); }
    static bool Replace(BoardPosition from, BoardPosition to, Handle<TimerComponent> timer) {
        return All() && All()->Replace(from, to, timer);
    }
    static bool Check(BoardPosition job) { return All() && All()->Check(job); }

private:
    static Handle<WorkersComponent> All() { return BoardPart<WorkersComponent>(); }
};
