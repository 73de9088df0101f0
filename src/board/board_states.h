// The state of the board. Board steps run only while `State` is Processing and the board isn't paused.
#pragma once
#include "board/lockers.h"

enum class SessionBoardStateType { Stoped = -2, Suspended = -1, Ready = 0, Processing = 1 };

class SessionBoardStateComponent : public Component<SessionBoardStateComponent> {
public:
    explicit SessionBoardStateComponent(SessionBoardStateType state) : State(state) {}
    SessionBoardStateType State;

    bool IsProcessing() const { return State >= SessionBoardStateType::Processing && !pauses_.IsLocked(); }
    // Pauses are counted: each Pause(true) needs a Pause(false) by the same object.
    void Pause(bool state, const Object& affector) { state ? pauses_.Lock(affector) : pauses_.Unlock(affector); }

private:
    Lockers pauses_;
};
