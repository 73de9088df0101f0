// The player's hand on the board, as those see it who draw: the touch of the board answers. And what can be touched
// besides pieces.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardElementView;
class Piece;

class BoardHand : public Component<BoardHand, ECSEntity> {
public:
    virtual bool IsMoving(const BoardElementView& view) const = 0;  // it follows the finger, or flies home
    virtual void StopDragAnimation(BoardPosition at) = 0;           // somebody else moves what flies home there
};

// Something on the board that is touched but is no piece: a logic that owns such views, on the board logic.
// The later such a logic is registered, the further in front it is touched; always in front of all pieces.
class ITouchableBoardObjectLogic {
public:
    virtual ~ITouchableBoardObjectLogic() = default;
    virtual bool Check(BoardElementView& view) const = 0;  // whether it is one of its views; the rest answers for them
    virtual bool IsDraggable() const { return false; }
    virtual bool LeavesDragsToPieces() const { return false; }  // that lie under the finger, too
    virtual void OnDragStart(BoardElementView&) {}
    virtual void OnDragEnd(BoardElementView&) {}
    virtual bool OnClick(BoardElementView&) { return false; }  // whether it took the tap
};

// Who helps while a piece is in the player's hand: any component of the board.
class IDragHelper {
public:
    virtual ~IDragHelper() = default;
    virtual void OnLift(Piece&) {}
    virtual void OnWouldMerge(Piece&, std::size_t /*pieces*/) {}  // if she let go now
    virtual void OnLetGo(Piece&) {}
};
