#include <algorithm>
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_positions_cache.h"
#include "engine/base/holds.h"
#include "fields/fogs_data_manager.h"
#include "render/piece_board_element_view.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "ui/safe_queue.h"
#include "views/hint_arrow.h"
#include "views/open_question.h"
#include "views/ui_board_view.h"
#include "views/view_definition.h"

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
// Shows an arrow above the piece nearest to the middle of the screen. Each piece gets only one arrow, until the step
// pauses or PointAt() gets other types.
void BoardArrowTutorialStep::OnFrame() {
    if (HintArrowView::Latest()) return;  // While any arrow is visible on the board, show no other.
    const auto& logic = *Board().BoardLogic();
    auto cells = GetPositions(types_);
    std::erase_if(cells, [&](BoardPosition at) {
        const auto piece = logic.GetPieceAt(at);
        return !piece || !piece->ActorView() || logic.IsLockedCell(at) || !GetsArrow(piece) || Holds(pointed_, piece);
    });
    if (cells.empty()) return;
    const auto middle = logic.EmptyCellsFinder()->ScreenCenter();
    const auto nearest = logic.GetPieceAt(*std::ranges::min_element(
        cells, {}, [&](BoardPosition at) { return BoardPosition::SqrMagnitude(at, middle); }));
    HintArrowView::Over(*nearest, {.loop = true});
    pointed_.push_back(nearest);
}
void BoardArrowTutorialStep::Nudge(UIBoardView& question) {
    // In seconds. The bubble jumps twice, `kAgain` apart, then stays still for `kPause`.
    constexpr double kAgain = 1, kPause = 2;
    if (nudged_.Get() != &question) {
        nudged_ = &question;
        nudges_ = 0;
        next_nudge_ = Seconds() + kPause;
    }
    if (Seconds() < next_nudge_) return;
    question.Attention();
    next_nudge_ = Seconds() + (++nudges_ % 2 == 0 ? kPause : kAgain);
}

void NextFogArrow::Point(const BoardController& board, std::string_view wanted) {
    if (const auto other = HintArrowView::Latest(); other && other != arrow_) return Hide();
    const auto fogs = GameData<FogsDataManager>();
    const auto piece_at = [&](std::optional<BoardPosition> center) {
        return center ? board.BoardLogic()->GetPieceAt(center->SetZ(BoardLayer::Piece)) : nullptr;
    };
    const auto panel_of = [](const Handle<Piece>& piece, ViewType type) {
        const auto panels = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
        const auto panel = panels ? panels->GetView<UIBoardView>(type) : nullptr;
        return panel && panel->IsShow() ? panel : nullptr;
    };
    const auto wished = fogs ? piece_at(fogs->GetFogPositionByUid(wanted)) : nullptr;
    auto piece = wished;
    if (!panel_of(piece, ViewType::FogProgress)) {
        const auto next = fogs ? fogs->GetNextFog() : nullptr;
        piece = next ? piece_at(next->GetCenter()) : nullptr;
    }
    Handle<UIBoardView> at;  // Null if the fog shows neither a question nor a price.
    for (const auto type : {ViewType::FogProgress, ViewType::Bubble})
        if (const auto panel = panel_of(piece, type)) at = panel;
    if (at == at_) return;
    Hide();
    at_ = at;
    if (!at) return;
    const bool moves_camera = (wanted.empty() || piece == wished) && std::exchange(moves_camera_, false);
    arrow_ = HintArrowView::Over(*at, {.focus = moves_camera, .loop = true});
}
void NextFogArrow::Hide() {
    at_ = nullptr;
    if (const auto arrow = std::exchange(arrow_, nullptr)) arrow->Remove();
}

void UsePieceTutorialStep::OnAdded() {
    BoardArrowTutorialStep::OnAdded();
    StartWhen(AnyPieceOf(targets));
}
void UsePieceTutorialStep::OnPerform() {
    BoardArrowTutorialStep::OnPerform();
    Board().Events().On<WorkStepDone>().Connect(this, [this](const WorkStepDone& event) {
        if (event.Storage && event.Storage->PieceType() == target_) Finish();
    });
    Choose();
}
void UsePieceTutorialStep::Choose() {
    target_ = 0;
    for (const int type : targets)
        if (AnyPieceOf({type})()) target_ = type;
    if (target_ == 0) return;
    const auto there = Board().BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(target_);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, there.front());
    chosen_at_ = Seconds();
}
// The arrow appears 1.2 seconds after the camera has been asked to move to the piece. It doesn't wait for the camera,
// because the queue may delay or drop the move.
void UsePieceTutorialStep::OnFrame() {
    constexpr double kCameraSeconds = 1.2;
    // If the player can't reach such a piece any more, choose another type.
    if (target_ == 0 || !AnyPieceOf({target_})()) {
        PointAt({});
        Choose();
    } else if (Seconds() - chosen_at_ > kCameraSeconds) {
        const bool is_question_open = Board().GetComponent<OpenQuestion>()->IsThere();
        PointAt(is_question_open ? std::vector<int>() : std::vector{target_});
    }
    BoardArrowTutorialStep::OnFrame();
}
