// Board actions are changes of the board, such as a merge or a new piece. Features queue them in
// ActionExecuteComponent, which runs a board step once per frame: first it performs all queued actions, lane by lane;
// then the renderer starts the animations that these actions have created. An action that is queued during a step is
// performed in the next step.
//
// The queue keeps an action only until the next step. If an action must unlock cells after an animation, let the
// animation's callback own the action:
//     animation->OnComplete.Connect(Always{[self = Share(this)] { self->Unlock(); }});
#pragma once
#include <map>
#include <memory>
#include <vector>
#include "core/entity.h"
#include "engine/base/signal.h"

class BoardController;

class IBoardAction : public Object {
public:
    virtual bool PerformAction(BoardController& board) = 0;  // False if the action had no effect.
};

enum class BoardActionMode {
    MultiMode = 1,
    SingleMode = 4,  // If an action of the same class is already queued, the new one is ignored.
};

class ActionExecuteComponent : public Component<ActionExecuteComponent>, public IECSSystem {
public:
    // Queue an action for the next step. The lane with the lowest number runs first. AddActionOnTop puts the action at
    // the front of its lane.
    void AddAction(std::shared_ptr<IBoardAction> action, BoardActionMode mode = BoardActionMode::MultiMode,
                   int lane = 0);
    void AddActionOnTop(std::shared_ptr<IBoardAction> action, BoardActionMode mode = BoardActionMode::MultiMode,
                        int lane = 0);

    // Runs the action now, without the queue. Use this inside other actions. Also use it to remove a piece between two
    // board steps: if the removal were queued, a drop queued earlier could put another piece in the cell, and that
    // piece would be removed instead.
    bool PerformAction(const std::shared_ptr<IBoardAction>& action);

    // Runs a board step with all queued actions. Does nothing while the board is paused.
    void PerformStep();
    bool AnythingWaits() const;  // True if actions wait for the next step.
    int StepIndex() const { return step_index_; }
    Signal<> OnStep;  // Raised after the actions of a step. The renderer then starts their animations.

    // True if the current step, or the last one if none is running, has an action of this class.
    template <class T>
    bool IsHasActionInQueueByType() const {
        for (const auto& action : step_)
            if (typeid(*action) == typeid(T)) return true;
        return false;
    }

    bool IsExecuteable() const override { return true; }
    void Execute() override { PerformStep(); }

private:
    using Lane = std::vector<std::shared_ptr<IBoardAction>>;
    Lane* LaneFor(const IBoardAction& action, BoardActionMode mode, int lane);  // Null if the action must be ignored.
    std::map<int, Lane> lanes_;
    Lane step_;
    int step_index_ = 0;
};
