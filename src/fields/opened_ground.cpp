#include "fields/opened_ground.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/pathfind_locker.h"
#include "merge/group_actions.h"
#include "views/animations/animation_overrides.h"

void OpenedGroundComponent::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
    board_->Events().On<RegionsChanged>().Connect(this, &OpenedGroundComponent::TakeAway);
}

void OpenedGroundComponent::TakeAway() {
    for (auto& ground : board_->PathfindLocker()->CollectUnlockedEmptyCells()) {
        if (!board_->PathfindLocker()->HasPath(*ground)) continue;
        const auto collapse = New<CollapsePieceToAction>();
        collapse->To = ground->CachedPosition();
        collapse->Positions = {collapse->To};
        collapse->AnimationResourceSearch = AnimationOverrideDataService::OnDestroyFromBoard;
        board_->ActionExecutor()->AddAction(collapse);
    }
}
