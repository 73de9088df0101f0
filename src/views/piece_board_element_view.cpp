#include "views/piece_board_element_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"

void PieceBoardElementView::Init(Piece& piece) {
    piece_ = &piece;
    piece.SetActorView(this);
    if (auto events = piece.Context()->BoardEvents())
        events->RaiseEvent(GameEventsCodes::AddPieceView, PieceViewed{piece.PieceType(), piece.CachedPosition()});
}

bool PieceBoardElementView::IsMoved() const {
    if (!piece_) return false;
    const auto cell = piece_->CachedPosition();
    const auto home = piece_->Context()->BoardDef()->GetPiecePosition(cell.X, cell.Y);
    return (Where()->Position().Flat() - home.Flat()).Length() > 1e-5f;
}
