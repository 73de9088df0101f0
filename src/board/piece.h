// A piece on the board: a type, the board it lives on, and components for everything else.
// Builders make pieces (piece_builders.h), the board logic owns them. A piece keeps its type for life: a finished
// building leaves the board and another piece takes its cell.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardController;
class LayerPieceComponent;
class MulticellularPieceBoardObserver;
class PathfindLockListenerComponent;
class PieceBoardElementView;
class PieceBoardObserversComponent;

class Piece : public Component<Piece, ECSEntity> {
public:
    Piece(int pieceType, Handle<BoardController> context) : type_(pieceType), context_(context) {}

    int PieceType() const { return type_; }
    Handle<BoardController> Board() const { return context_; }

    // Its parts that the board knows; none where it has no such part. Others: GetComponent<DraggablePieceComponent>().
    Handle<LayerPieceComponent> Layer() const;
    Handle<PieceBoardObserversComponent> Observers() const;
    Handle<PathfindLockListenerComponent> PathfindLockListener() const;
    Handle<MulticellularPieceBoardObserver> Multicellular() const;

    // The cells that it covers, and those that it would cover elsewhere: from its lowest one, the anchor.
    std::vector<BoardPosition> Footprint() const { return FootprintAt(CachedPosition()); }
    std::vector<BoardPosition> FootprintAt(BoardPosition anchor) const;
    BoardPosition TopPosition() const;  // the uppermost of them

    // Where it stands, or stood last: the lowest cell of a piece that covers several.
    BoardPosition CachedPosition() const;
    void SetCachedPosition(BoardPosition position) { cached_position_ = position; }
    bool IsValidPieceAt(BoardPosition position) const;  // still on the board, in that cell

    Handle<PieceBoardElementView> ActorView() const { return actor_view_; }
    void SetActorView(Handle<PieceBoardElementView> view) { actor_view_ = view; }

private:
    int type_;
    Handle<BoardController> context_;
    Handle<PieceBoardElementView> actor_view_;
    BoardPosition cached_position_{0, 0, 0};
};
