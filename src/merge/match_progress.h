// The cells where merges are in progress. Queued actions can wait until there are none.
#pragma once
#include <unordered_set>
#include "board/board_definition.h"
#include "core/entity.h"
#include "core/queue_conditions.h"

class MatchProgressComponent : public Component<MatchProgressComponent, ECSEntity> {
public:
    // The layer of `target` is ignored.
    void MatchStart(BoardPosition target) { matches_in_progress_.insert(target.SetZ(BoardLayer::Piece)); }
    void MatchComplete(BoardPosition target) { matches_in_progress_.erase(target.SetZ(BoardLayer::Piece)); }
    bool AnyMatchInProgress() const { return !matches_in_progress_.empty(); }
    bool MatchInProgress(BoardPosition target) const {
        return matches_in_progress_.contains(target.SetZ(BoardLayer::Piece));
    }

private:
    std::unordered_set<BoardPosition> matches_in_progress_;
};

class NoMatchInProgressQueueConditionProcessorComponent
    : public ConditionProcessor<NoMatchInProgressQueueConditionComponent, ConditionProcessorSystemComponent> {
    bool IsMet(const NoMatchInProgressQueueConditionComponent& condition) const override;
};
