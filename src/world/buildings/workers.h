// The builders of the board that is played, by the cells of their jobs. Where there are none nobody has to wait.
#pragma once
#include "board/board_events.h"
#include "board/first_board.h"
#include "economy/workers.h"

struct Workers {
    static bool Get(BoardPosition job, Handle<TimerComponent> timer) {
        const auto all = All();
        return !all || all->Get(job, timer);
    }
    static bool Return(BoardPosition job) {  // he has worked; quests are told
        if (!All() || !All()->Return(job)) return false;
        FirstBoard()->Events().Raise(WorkerUsed{});
        return true;
    }
    static void CallBack(BoardPosition job) {  // unlike Return: his work isn't done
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
