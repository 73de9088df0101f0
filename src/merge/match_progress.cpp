#include "merge/match_progress.h"
#include "board/first_board.h"

bool NoMatchInProgressQueueConditionProcessorComponent::IsMet(const NoMatchInProgressQueueConditionComponent&) const {
    const auto progress = BoardPart<MatchProgressComponent>();
    return progress && !progress->AnyMatchInProgress();
}
