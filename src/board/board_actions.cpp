#include "board/board_actions.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_states.h"

ActionExecuteComponent::Lane* ActionExecuteComponent::LaneFor(const IBoardAction& action, BoardActionMode mode,
                                                              int lane) {
    if (mode == BoardActionMode::SingleMode)
        for (const auto& [number, waiting] : lanes_)
            for (const auto& other : waiting)
                if (typeid(*other) == typeid(action)) return nullptr;
    return &lanes_[lane];
}

void ActionExecuteComponent::AddAction(std::shared_ptr<IBoardAction> action, BoardActionMode mode, int lane) {
    if (auto* to = LaneFor(*action, mode, lane)) to->push_back(std::move(action));
}

void ActionExecuteComponent::AddActionOnTop(std::shared_ptr<IBoardAction> action, BoardActionMode mode, int lane) {
    if (auto* to = LaneFor(*action, mode, lane)) to->insert(to->begin(), std::move(action));
}

bool ActionExecuteComponent::PerformAction(const std::shared_ptr<IBoardAction>& action) {
    auto* board = dynamic_cast<BoardController*>(Entity());
    return board && action->PerformAction(*board);
}

bool ActionExecuteComponent::AnythingWaits() const {
    return std::ranges::any_of(lanes_, [](auto& lane) { return !lane.second.empty(); });
}
void ActionExecuteComponent::PerformStep() {
    auto* board = dynamic_cast<BoardController*>(Entity());
    if (!board || lanes_.empty()) return;
    if (const auto session = board->Session(); !session || !session->IsProcessing()) return;
    ++step_index_;
    step_.clear();
    for (auto& [number, waiting] : lanes_) {
        step_.insert(step_.end(), waiting.begin(), waiting.end());
        waiting.clear();
    }
    for (const auto& action : std::vector(step_))          // A copy: an action may run another step.
        Guarded(*action, [&] { PerformAction(action); });  // An exception doesn't stop the other actions.
    OnStep();
}
