#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "ui/safe_queue.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"

// ---- arrows over pieces

Cells BoardArrowTutorialStep::GetPositions(const std::vector<int>& types) const {
    Cells all;
    for (const int type : types)
        for (const auto& cell : Board().BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(type))
            all.push_back(cell);
    return all;
}
void BoardArrowTutorialStep::PointAt(std::vector<int> types) {
    RemoveArrows();
    types_ = std::move(types);
}
void BoardArrowTutorialStep::OnFrame() {
    for (const auto& cell : GetPositions(types_)) {
        const auto piece = Board().BoardLogic()->GetPieceAt(cell);
        if (!piece || Board().BoardLogic()->IsLockedCell(cell) || std::ranges::count(pointed_, piece) > 0) continue;
        pointed_.push_back(piece);
        HintArrowView::Over(*piece, {.offset = offset, .loop = true});
    }
}
void BoardArrowTutorialStep::RemoveArrows() {
    for (const auto& piece : std::exchange(pointed_, {}))
        if (piece) HintArrowView::RemoveFrom(*piece);
}

// ---- a piece to be worked on

void UsePieceTutorialStep::OnAdded() {
    StartWhen(AnyPieceOf(targets));
    Board().Events().On<StorageDamaged>().Connect(this, [this](const StorageDamaged& work) {
        if (IsPerform() && work.Storage && work.Storage->PieceType() == target_) Finish();
    });
}
void UsePieceTutorialStep::Choose() {
    for (const int type : targets)
        if (AnyPieceOf({type})()) target_ = type;
    const auto cells = GetPositions({target_});
    if (!cells.empty()) QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, cells.front());
    PointAt({target_});
}
void UsePieceTutorialStep::OnFrame() {
    const auto cells = GetPositions({target_});
    if (cells.empty()) {
        if (AnyPieceOf(targets)()) Choose();
        return;
    }
    const auto views = Board().BoardLogic()->GetPieceAt(cells.front())->GetComponent<ViewDefinitionComponent>();
    const auto asks = views ? views->GetView<UIBoardView>(ViewType::ObstacleBubble) : nullptr;
    if (asks && asks->IsShow()) OnPause();  // she has found it
    else BoardArrowTutorialStep::OnFrame();
}
