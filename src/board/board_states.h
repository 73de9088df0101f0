// Whether the board goes on: the executor runs a step only while its session is processing.
#pragma once
#include "board/lockers.h"

enum class SessionBoardStateType { Stoped = -2, Suspended = -1, Ready = 0, Processing = 1 };

class SessionBoardStateComponent : public Component<SessionBoardStateComponent> {
public:
    explicit SessionBoardStateComponent(SessionBoardStateType state) : State(state) {}
    SessionBoardStateType State;

    bool IsProcessing() const { return State >= SessionBoardStateType::Processing && !pauses_.IsLocked(); }
    // Counted: who pauses twice resumes twice.
    void Pause(bool state, const Object& affector) { state ? pauses_.Lock(affector) : pauses_.Unlock(affector); }

private:
    Lockers pauses_;
};
