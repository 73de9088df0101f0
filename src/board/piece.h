// A piece of the board: a type, and components for everything else. Builders create pieces (pieces/piece_builders.h),
// and the board logic owns them. A piece never changes its type: when a building is finished, a new piece replaces the
// building site.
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

    // Components of this module. Null if the piece has no such component. Find others by class:
    // GetComponent<DraggablePieceComponent>().
    Handle<LayerPieceComponent> Layer() const;
    Handle<PieceBoardObserversComponent> Observers() const;
    Handle<PathfindLockListenerComponent> PathfindLockListener() const;
    Handle<MulticellularPieceBoardObserver> Multicellular() const;

    // The cells that the piece covers, and those that it would cover with its anchor in another cell. For the anchor
    // see MulticellularPieceBoardObserver.
    std::vector<BoardPosition> Footprint() const { return FootprintAt(CachedPosition()); }
    std::vector<BoardPosition> FootprintAt(BoardPosition anchor) const;
    BoardPosition TopPosition() const;  // The cell that is highest on the screen.

    // The cell of the piece, also after its removal. If the piece covers several cells, its anchor.
    BoardPosition CachedPosition() const;
    void SetCachedPosition(BoardPosition position) { cached_position_ = position; }
    bool IsValidPieceAt(BoardPosition position) const;  // True if the piece is on the board, in this cell.

    Handle<PieceBoardElementView> ActorView() const { return actor_view_; }
    void SetActorView(Handle<PieceBoardElementView> view) { actor_view_ = view; }

private:
    int type_;
    Handle<BoardController> context_;
    Handle<PieceBoardElementView> actor_view_;
    BoardPosition cached_position_{0, 0, 0};
};
