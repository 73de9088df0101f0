#include "world/buildings/helper_flight.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/animations/piece_moves.h"
#include "views/view_definition.h"
#include "world/buildings/helper.h"

using namespace PieceMoves;

namespace {
class HelperFlightAnimation : public BoardAnimation {
public:
    BoardPosition From, To, Site;
    std::shared_ptr<Piece> Replacement;  // The piece of thread. Null if the red-cap itself comes out again.

    void Animate(BoardRenderer& context) override {
        if (From != To) context.MoveElement(From, To);
        const auto helper = Replacement ? context.RemoveElementAt(To, false) : context.GetElementAt(To);
        const Handle<BoardElementView> lands = Replacement ? context.CreatePieceAt(*Replacement, To) : helper;
        const auto piece = context.Board()->BoardLogic()->GetPieceAt(Site);
        const auto site = piece ? piece->ActorView() : nullptr;
        const Vec3 target = PlaceOf(context, Site), end = PlaceOf(context, To);
        const auto at = [](const BoardElementView& view, Vec3 place) {
            return Vec3{place.x, place.y, view.Owner()->WorldPosition().z};
        };
        Tween sequence(this);
        if (helper) {
            SortOnTop(context, *helper);
            sequence.Insert(0, WorldMoveTo(helper->Owner(), at(*helper, target), 0.4).Ease(Ease::OutBack))
                .Insert(0.2, ScaleTo(helper->Owner(), 0, 0.2).Ease(Ease::OutBack));
        }
        if (Replacement && lands) {
            SortOnTop(context, *lands);
            lands->Owner()->SetScale({0, 0, 0});
            lands->Owner()->SetWorldPosition(at(*lands, target));
        }
        if (site)
            sequence.Insert(1.1, ScaleTo(site->Owner(), {1.2F, 0.7F, 1}, 0.1))
                .Insert(1.2, ScaleTo(site->Owner(), {0.7F, 1.2F, 1}, 0.1))
                .Insert(1.3, ScaleTo(site->Owner(), 1, 0.1).Ease(Ease::OutBack));
        if (lands)
            sequence.Insert(1.1, WorldJumpTo(lands->Owner(), at(*lands, end), 1, 1, 0.4).Ease(Ease::InOutSine))
                .Insert(1.1, ScaleTo(lands->Owner(), 1.3, 0.2))
                .Insert(1.3, ScaleTo(lands->Owner(), 1, 0.2))
                .CallAt(1.5, Land(context, lands, To))
                .Insert(1.5, ScaleTo(lands->Owner(), {1, 0.8F, 1}, 0.1))
                .Insert(1.6, ScaleTo(lands->Owner(), {0.9F, 1.1F, 1}, 0.1))
                .Insert(1.7, ScaleTo(lands->Owner(), 1, 0.1).Ease(Ease::OutBack));
        sequence.OnEnd([this, gone = Replacement ? helper : nullptr, board = Handle(&context)] {
            if (gone) board->DestroyElement(*gone);
            CompleteAnimation(*board);
        });
    }
};
}  // namespace

bool HelperFlightAction::PerformAction(BoardController& board) {
    auto& logic = *board.BoardLogic();
    const auto component = helper_ ? helper_->GetComponent<HelperComponent>() : nullptr;
    const auto site = logic.GetPieceAt(site_);
    if (!component || !site) return false;
    const auto flight = New<HelperFlightAnimation>();
    flight->Site = site_;
    flight->From = flight->To = helper_->CachedPosition();
    const auto free = logic.EmptyCellsFinder()->CheckInFrontOrFindRandomNear(site_, 1);
    if (!free.empty() && logic.MovePieceFromTo(flight->From, free[0])) flight->To = free[0];

    auto locked = site->FootprintAt(site->CachedPosition());
    locked.push_back(flight->From);
    locked.push_back(flight->To);
    logic.LockCells(locked, *this);
    if (component->Delay() <= 0) {
        logic.RemovePieceAt(flight->To);
        flight->Replacement = board.CreatePieceFromType(PieceType::Boost_WR1);
        logic.AddPieceToBoard(flight->To.X, flight->To.Y, flight->Replacement);
    } else ToggleView(false, {Share(helper_.Get())});
    flight->OnComplete.Connect(Always{[self = Share(this), locked, helper = helper_, board = Handle(&board)] {
        if (!board) return;
        board->BoardLogic()->UnlockCells(locked, *self);
        if (!helper || !helper->IsValidPieceAt(helper->CachedPosition())) return;
        ToggleView(true, {Share(helper.Get())});
        helper->GetComponent<HelperComponent>()->ShowProgress();
    }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(flight);
    return true;
}
