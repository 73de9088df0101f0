// Lets queued actions wait while animations of certain classes run on the board, or are about to.
#pragma once
#include "core/queue_conditions.h"

class NoBoardAnimationInProgressQueueConditionProcessorComponent
    : public ConditionProcessor<NoBoardAnimationInProgressQueueConditionComponent, ConditionProcessorSystemComponent> {
    bool IsMet(const NoBoardAnimationInProgressQueueConditionComponent& condition) const override;
};
