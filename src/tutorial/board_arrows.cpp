#include <algorithm>
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "render/piece_board_element_view.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "ui/safe_queue.h"
#include "views/hint_arrow.h"

Cells BoardArrowTutorialStep::GetPositions(const std::vector<int>& types) const {
    Cells cells;
    for (const int type : types)
        for (const auto& at : Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(type))
            cells.push_back(at);
    return cells;
}
void BoardArrowTutorialStep::PointAt(std::vector<int> types) {
    if (types == types_) return;
    RemoveArrows();
    types_ = std::move(types);
}
void BoardArrowTutorialStep::RemoveArrows() {
    for (const auto& piece : std::exchange(pointed_, {}))
        if (piece) HintArrowView::RemoveFrom(*piece);
}
// A piece that was tapped has lost its arrow, and gets it back only after the next pause.
void BoardArrowTutorialStep::OnFrame() {
    for (const auto& at : GetPositions(types_)) {
        const auto piece = Board().BoardLogic()->GetPieceAt(at);
        if (!piece || !piece->ActorView() || Board().BoardLogic()->IsLockedCell(at) ||
            std::ranges::find(pointed_, piece) != pointed_.end())
            continue;
        HintArrowView::Over(*piece, {.offset = offset, .loop = true});
        pointed_.push_back(piece);
    }
}

void UsePieceTutorialStep::OnAdded() {
    BoardArrowTutorialStep::OnAdded();
    StartWhen(AnyPieceOf(targets), [this] { Choose(); });
    GiveUpWhen([this] { return IsPerform() && !AnyPieceOf({target_})(); }, "what it points at is gone");
}
void UsePieceTutorialStep::Choose() {
    for (const int type : targets)
        if (AnyPieceOf({type})()) target_ = type;
    const auto there = Board().BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(target_);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, there.front(), {},
                             {this, [this] { PointAt({target_}); }});
    Board().Events().On<StorageDamaged>().Connect(this, [this](const StorageDamaged& event) {
        if (event.Storage && event.Storage->PieceType() == target_) Finish();
    });
}
void UsePieceTutorialStep::OnFrame() {
    BoardArrowTutorialStep::OnFrame();
    if (Seconds() > 3 && PointedAt().empty()) PointAt({target_});  // the camera had no time
}
