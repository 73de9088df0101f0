#include "merge/broom.h"
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "core/timer.h"
#include "engine/scene/moves.h"
#include "merge/group_actions.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "render/board_materials.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "ui/message.h"

namespace {
class BroomView : public BoardElementView {
public:
    static void Describe(Fields<BroomView>& f) {
        f.Bind("broom", &BroomView::broom_).Bind("frame", &BroomView::frame_);
    }
    void ShowUsable(bool fits) {
        frame_->Owner()->SetActive(true);
        frame_->SetMaterial(GetBoardRenderer()->MaterialsCache()->GetMaterial(
            fits ? BoardElementMaterialType::SelectionMaterial : BoardElementMaterialType::SelectionErrorMaterial));
        frame_->SetColor(fits ? Color{} : Color{1, 0.36F, 0.3F, 1});
    }
    void Sweep() {
        frame_->Owner()->SetActive(false);
        Tween sweep(this);
        sweep.Tagged(broom_);
        for (const float degrees : {32.F, -18.F, 32.F, -18.F, 24.F, 0.F})
            sweep.Append(TurnTo(&*broom_, {0, 0, degrees}, 0.17).Ease(Ease::InOutSine));
        sweep.Append(ScaleTo(&*broom_, 0, 0.3).Ease(Ease::InBack));
    }

protected:
    void ResetViewOnDestroy() override {
        Tween::Kill(broom_);
        broom_->SetTurn({});
        broom_->SetScale({1, 1, 1});
        BoardElementView::ResetViewOnDestroy();
    }

private:
    Handle<SceneObject> broom_;
    Handle<SpriteRenderer> frame_;
};
const InTemplates<BroomView, BoardElementView> registered("BroomView");

constexpr double kSweepSeconds = 1, kPutAwaySeconds = 1.6;
}  // namespace

void BroomComponent::Explain() const {
    if (IsOut()) return;
    Message{.Title = LocalizationService::Get("window.remove.hint.title"),
            .Text = LocalizationService::Get("window.remove.hint.message"),
            .Content = "RemoverHint",
            .OnAccept = Message::Nothing()}
        .Show();
}

// True if the broom can remove the piece in this cell.
// False while a builder works on the piece.
// False if the piece can't merge although its type can: it may be a seed of a crop that is no longer grown, and the
// player still gets a reward for such seeds.
bool BroomComponent::CanSweep(BoardPosition cell) const {
    const auto& logic = *Board().BoardLogic();
    const auto* piece = logic.PieceAt(cell);
    if (!piece || logic.IsLockedCell(cell) || !PieceType::Is(piece->PieceType(), PieceTypeFilter::Removable))
        return false;
    const auto matchable = piece->GetComponent<MatchablePieceComponent>();
    const auto work = piece->GetComponent<TimerComponent>();
    if (work && work->IsStarted) return false;
    const bool never_merged = logic.GetComponent<MatchDefinitionComponent>()->GetNext(piece->PieceType(), false) == -1;
    return (!matchable || matchable->IsMatchable() || never_merged) && Board().PathfindLocker()->HasPath(*piece);
}

Handle<BoardElementView> BroomComponent::MakeView() {
    auto& renderer = *Board().GetComponent<BoardRenderer>();
    return renderer.CreateBoardElementAt<BoardElementView>("PieceRemover", Board().BoardDef()->MaxPoit());
}
void BroomComponent::ShowUsable(BoardElementView& view, bool fits) { static_cast<BroomView&>(view).ShowUsable(fits); }

void BroomComponent::Mark(bool on) const {
    const auto& logic = *Board().BoardLogic();
    for (const auto& [type, cells] : logic.PositionsCache()->Cache())
        for (const auto& cell : cells) {
            const auto* piece = logic.PieceAt(cell);
            const auto view = piece && type != PieceType::Fog ? piece->ActorView() : nullptr;
            if (!view) continue;
            if (!on) view->ResetDefaultMaterial();
            else if (CanSweep(cell)) view->SetHighlight(true);
            else view->SetFade(0.5F, 0);
        }
}

bool BroomComponent::Use(BoardPosition cell) {
    if (!CanSweep(cell)) return false;
    const auto piece = Board().BoardLogic()->GetPieceAt(cell);
    Message{.Title = LocalizationService::Get("window.remove.title"),
            .Text = LocalizationService::Get("window.remove.message"),
            .Content = PieceType::Parse(piece->PieceType()),
            .IsShine = true,
            .ShineSize = 520,
            .AcceptLabel = LocalizationService::Get("common.button.yes"),
            .CancelLabel = LocalizationService::Get("common.button.no"),
            .AcceptColor = ButtonColor::Red,
            .CancelColor = ButtonColor::Green,
            .IsAcceptLeft = true,
            .OnAccept = {this, [this, cell, piece] { Sweep(cell, piece); }},
            .OnCancel = {this, &BroomComponent::Put},
            .OnClose = {this, &BroomComponent::Put}}
        .Show();
    return true;
}

// Removes the piece that the player has confirmed. If the piece is no longer there or can't be removed any more, only
// puts the broom away.
void BroomComponent::Sweep(BoardPosition cell, const Handle<Piece>& piece) {
    const auto logic = Board().BoardLogic();
    if (!piece || !piece->IsValidPieceAt(cell) || !CanSweep(cell)) return Put();
    if (const auto view = View()) static_cast<BroomView&>(*view).Sweep();
    AnalyticsService::Current()->SendRemoverUse(PieceType::Parse(piece->PieceType()));
    Mark(false);
    PlaySound(SoundId::RemoverUse);
    logic->LockCell(cell, *this);
    Tween(this)
        .Wait(kSweepSeconds)
        .Call([this, cell, piece] {
            Board().BoardLogic()->UnlockCell(cell, *this);
            if (!piece || !piece->IsValidPieceAt(cell)) return;
            const auto collapse = New<CollapsePieceToAction>();
            collapse->To = cell;
            collapse->Positions = {cell};
            Board().ActionExecutor()->PerformAction(collapse);
        })
        .Wait(kPutAwaySeconds)
        .Call([this] { Put(); });
}
void BroomComponent::OnPut() { Mark(false); }
