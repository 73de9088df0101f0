#include "views/animations/piece_moves.h"
#include <cmath>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/view_definition.h"

namespace PieceMoves {
Vec3 PlaceOf(const BoardRenderer& board, BoardPosition at) {
    return board.Board()->BoardDef()->GetPiecePosition(at.X, at.Y).Flat();
}

Vec3 MiddleOf(const Piece& piece) {
    const auto definition = piece.Board()->BoardDef();
    const auto cells = piece.Footprint();
    Vec3 sum;
    for (const auto& cell : cells) sum = sum + definition->GetPiecePosition(cell.X, cell.Y).Flat();
    return sum * (1.0 / static_cast<double>(cells.size()));
}
int WidthOf(const Piece& piece) { return static_cast<int>(std::sqrt(static_cast<double>(piece.Footprint().size()))); }

void SortOnTop(const BoardRenderer& board, BoardElementView& view) {
    view.SyncRendererLayers(board.Board()->BoardDef()->MaxPoit());
}
Hook Land(BoardRenderer& board, const Handle<BoardElementView>& view, BoardPosition at) {
    return [board = Handle(&board), view, at] {
        if (view && board->GetElementAt(at) == view) board->ResetBoardElement(*view, at);
    };
}

void ToggleView(bool state, const std::vector<std::shared_ptr<Piece>>& pieces) {
    for (const auto& piece : pieces) {
        const auto listener = piece->PathfindLockListener();
        const auto views = piece->GetComponent<ViewDefinitionComponent>();
        if (views && (!listener || listener->IsHasPath())) views->Toggle(state);
    }
}

namespace {
// Scales a view. Also moves the view of a large piece, so that the middle of its cells stays in place.
struct AboutMiddle {
    Vec2 foot, way;
    explicit AboutMiddle(const BoardElementView& view) : foot(view.Owner()->Position().Flat()) {
        const auto* of_piece = dynamic_cast<const PieceBoardElementView*>(&view);
        const auto piece = of_piece ? of_piece->ShownPiece() : nullptr;
        if (!piece || !piece->Multicellular()) return;
        foot = PlaceOf(*view.GetBoardRenderer(), piece->CachedPosition()).Flat();
        way = MiddleOf(*piece).Flat() - foot;
    }
    void operator()(SceneObject* view, float scale) const {
        view->SetScale({scale, scale, scale});
        const Vec2 at = foot + way * (1 - scale);
        if (way != Vec2()) view->SetPosition({at.x, at.y, view->Position().z});
    }
};
}  // namespace

Part ScaleViewTo(BoardElementView& view, double scale, double seconds) {
    return To(
        view.Owner(), [](SceneObject* o) { return o->Scale().x; }, AboutMiddle(view), static_cast<float>(scale),
        seconds);
}
void ScaleView(BoardElementView& view, double scale) { AboutMiddle{view}(view.Owner(), static_cast<float>(scale)); }
void Settle(PieceBoardElementView& view) {
    Tween(&view).Tagged(view.Owner()).Wait(0.1).Append(ScaleViewTo(view, 1, 0.3)).OnEnd([view = &view] {
        if (view->ShownPiece() && !view->IsOutOfPlace()) view->SyncRendererLayers(view->ShownPiece()->CachedPosition());
    });
}
}  // namespace PieceMoves
