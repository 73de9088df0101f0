// The steps of a reload that aren't steps of the start again (see start_graph.h).
#pragma once
#include <string>
#include "core/start_steps.h"

// Windows that don't belong to the main screen close first, so that what they grant on closing is saved, and none of
// them points at a board that is gone.
class CloseForeignWindowsComponent : public AsyncInitComponentBase {
public:
    void Execute() override;
};

// Saves the game with `field` as the one to be played next. What can't be saved isn't left: the player reads why, and
// plays on.
class LeaveFieldComponent : public AsyncInitComponentBase {
public:
    explicit LeaveFieldComponent(std::string field) : field_(std::move(field)) {}
    void Execute() override;
    bool HasLeft() const { return has_left_; }

private:
    std::string field_;
    bool has_left_ = true;
};

class StopAndClearQueueInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
class ResetWindowsInitComponent : public AsyncInitComponentBase {
public:
    void Execute() override;
};
class CleanupForReloadInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
