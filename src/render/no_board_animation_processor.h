// Queue condition: an action waits until no animations of certain classes are running or queued on the board.
#pragma once
#include "core/queue_conditions.h"

class NoBoardAnimationInProgressQueueConditionProcessorComponent
    : public ConditionProcessor<NoBoardAnimationInProgressQueueConditionComponent, ConditionProcessorSystemComponent> {
    bool IsMet(const NoBoardAnimationInProgressQueueConditionComponent& condition) const override;
};
