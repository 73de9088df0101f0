// Interfaces for touches of the board. BoardHand tells which view is being dragged, ITouchableBoardObjectLogic handles
// touches of views that aren't pieces, and IDragHelper gets callbacks while a piece is dragged.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardElementView;
class Piece;

class BoardHand : public Component<BoardHand, ECSEntity> {
public:
    // True while the view is dragged, or returns to its cell afterwards.
    virtual bool IsMoving(const BoardElementView& view) const = 0;
    // If a dragged piece is returning to this cell, puts it there at once.
    virtual void StopDragAnimation(BoardPosition at) = 0;
};

// Handles touches of views that aren't pieces, such as air ships. Add it as a component of the board logic. The views
// need a TouchRegion. If such a view is under the finger, it gets the touch instead of the pieces there. If there are
// several, the view whose component was added last gets the touch.
class ITouchableBoardObjectLogic {
public:
    virtual ~ITouchableBoardObjectLogic() = default;
    virtual bool Check(BoardElementView& view) const = 0;  // True if this component handles touches of the view.
    virtual bool IsDraggable() const { return false; }
    // True: a drag doesn't move this view, but the piece behind it, if there is one that can be dragged.
    virtual bool LeavesDragsToPieces() const { return false; }
    virtual void OnDragStart(BoardElementView&) {}
    virtual void OnDragEnd(BoardElementView&) {}
    virtual bool OnClick(BoardElementView&) { return false; }  // Returns true if the tap was handled.
};

// Callbacks while the player drags a piece. Called for all components of the board that implement this.
class IDragHelper {
public:
    virtual ~IDragHelper() = default;
    virtual void OnLift(Piece&) {}
    // Called when the dragged piece reaches a place where a drop would merge it. `pieces`: how many would merge,
    // including the dragged one.
    virtual void OnWouldMerge(Piece&, std::size_t /*pieces*/) {}
    virtual void OnLetGo(Piece&) {}
};
