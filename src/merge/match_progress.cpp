#include "merge/match_progress.h"
#include "board/board_controller.h"

bool NoMatchInProgressQueueConditionProcessorComponent::IsMet(const NoMatchInProgressQueueConditionComponent&) const {
    const auto boards = BoardService::Current();
    const auto board = boards ? boards->FirstBoard() : nullptr;
    const auto progress = board ? board->GetComponent<MatchProgressComponent>() : nullptr;
    return progress && !progress->AnyMatchInProgress();
}
