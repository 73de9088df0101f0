// Steps that run only when the game is reloaded, for example for another island. See start_graph.h.
#pragma once
#include <string>
#include "core/start_steps.h"

// Closes all windows that don't belong to the main screen. Some of them give rewards when they close, which must be
// saved; and no window may refer to the old board after the reload.
class CloseForeignWindowsComponent : public AsyncInitComponentBase {
public:
    void Execute() override;
};

// Saves the game, with `field` as the island that is played next. If saving fails, the player gets a message and stays
// on the current island.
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
