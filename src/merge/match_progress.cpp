#include "merge/match_progress.h"
#include "board/first_board.h"

bool NoMatchInProgressQueueConditionProcessorComponent::IsMet(const NoMatchInProgressQueueConditionComponent&) const {
    const auto board = FirstBoard();
    const auto progress = board ? board->GetComponent<MatchProgressComponent>() : nullptr;
    return progress && !progress->AnyMatchInProgress();
}
