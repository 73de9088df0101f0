#include "board/piece.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/layer_piece_component.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"

Handle<LayerPieceComponent> Piece::Layer() const { return GetComponent<LayerPieceComponent>(); }
Handle<PieceBoardObserversComponent> Piece::Observers() const { return GetComponent<PieceBoardObserversComponent>(); }
Handle<PathfindLockListenerComponent> Piece::PathfindLockListener() const {
    return GetComponent<PathfindLockListenerComponent>();
}
Handle<MulticellularPieceBoardObserver> Piece::Multicellular() const {
    return GetComponent<MulticellularPieceBoardObserver>();
}

BoardPosition Piece::CachedPosition() const {
    const auto several = Multicellular();
    return several ? several->RealPosition() : cached_position_;
}
bool Piece::IsValidPieceAt(BoardPosition p) const {
    // `context_` is null once the board has been destroyed.
    const auto logic = context_ ? context_->BoardLogic() : nullptr;
    return logic && logic->PieceAt(p) == this;
}
std::vector<BoardPosition> Piece::FootprintAt(BoardPosition anchor) const {
    const auto several = Multicellular();
    return several ? several->CellsAt(anchor) : std::vector{anchor};
}
BoardPosition Piece::TopPosition() const {
    const auto several = Multicellular();
    return several ? several->GetTopPosition() : CachedPosition();
}
