// Whatever changes the board at the player's or a feature's wish is an action, queued here. Once a frame the executor
// runs a board step: every action that waits, lane by lane, then the animations that they queued. What is queued during
// a step waits for the next one, so a chain of actions unfolds over consecutive frames.
//
// An action lives as long as somebody owns it. One that locks cells until an animation ends is owned by that end:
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
    virtual bool PerformAction(BoardController& board) = 0;  // whether it did anything
};

enum class BoardActionMode {
    MultiMode = 1,
    SingleMode = 4,  // dropped when an action of the same class waits already
};

class ActionExecuteComponent : public Component<ActionExecuteComponent>, public IECSSystem {
public:
    // Lanes run in ascending order, each from its front.
    void AddAction(std::shared_ptr<IBoardAction> action, BoardActionMode mode = BoardActionMode::MultiMode,
                   int lane = 0);
    void AddActionOnTop(std::shared_ptr<IBoardAction> action, BoardActionMode mode = BoardActionMode::MultiMode,
                        int lane = 0);

    // At once, as part of the step that runs. Whoever takes a piece from its cell outside a step needs this, too: a
    // drop that waits already may put another one there.
    bool PerformAction(const std::shared_ptr<IBoardAction>& action);

    // Nothing while the board doesn't process, nor before the first action ever queued.
    void PerformStep();
    bool AnythingWaits() const;  // for the next step
    int StepIndex() const { return step_index_; }
    Signal<> OnStep;  // its actions are done: what they queued to be shown can start

    // Whether the step that runs, or else the last one, has an action of this class.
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
    Lane* LaneFor(const IBoardAction& action, BoardActionMode mode, int lane);  // none when it is to be dropped
    std::map<int, Lane> lanes_;
    Lane step_;
    int step_index_ = 0;
};
