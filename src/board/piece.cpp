#include "board/piece.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/layer_piece_component.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "pieces/drop_to_piece_component.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"

Handle<LayerPieceComponent> Piece::Layer() const { return GetComponent<LayerPieceComponent>(); }
Handle<PieceBoardObserversComponent> Piece::Observers() const { return GetComponent<PieceBoardObserversComponent>(); }
Handle<PathfindLockListenerComponent> Piece::PathfindLockListener() const {
    return GetComponent<PathfindLockListenerComponent>();
}
Handle<MatchablePieceComponent> Piece::Matchable() const { return GetComponent<MatchablePieceComponent>(); }
Handle<DraggablePieceComponent> Piece::Draggable() const { return GetComponent<DraggablePieceComponent>(); }
Handle<DropToPieceComponent> Piece::DropTo() const { return GetComponent<DropToPieceComponent>(); }
Handle<MulticellularPieceBoardObserver> Piece::Multicellular() const {
    return GetComponent<MulticellularPieceBoardObserver>();
}

BoardPosition Piece::CachedPosition() const {
    const auto several = Multicellular();
    return several ? several->RealPosition() : cached_position_;
}
bool Piece::IsValidPieceAt(BoardPosition p) const { return context_ && context_->BoardLogic()->PieceAt(p) == this; }

int Piece::IndexInChain() const {
    const auto chains = context_ ? context_->BoardLogic()->MatchDefinition() : nullptr;
    return chains ? chains->GetIndexInChain(type_) : -1;
}
