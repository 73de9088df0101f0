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

class LeaveFieldComponent : public AsyncInitComponentBase {  // saves the game with `field` as the one to be played
public:
    explicit LeaveFieldComponent(std::string field) : field_(std::move(field)) {}
    void Execute() override;

private:
    std::string field_;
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
