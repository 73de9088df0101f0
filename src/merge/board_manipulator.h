// Touch control of the board. The player presses a piece, drags it and drops it, which queues a
// DragAndCheckMatchAction; a tap triggers the reaction of the piece. A dragged piece is shown half a world unit above
// the fingertip, or exactly at the mouse pointer. Aim (aim.h) finds the touched view and the target of a drop. The
// camera stands still while a piece is pressed. Only one finger plays: when a second one begins a pinch, the dragged
// piece waits.
//
// Air ships, fireflies and the like get their taps before pieces do. Some pieces are used at once when dropped on
// another one, such as a red-cap on a building site: such a drop queues no action here. The rest of the game reacts to
// touches through IBoardTouchListener.
#pragma once
#include <optional>
#include "board/camera_manipulator.h"
#include "board/lockers.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "engine/base/clock.h"
#include "merge/aim.h"
#include "render/board_hand.h"

class BoardElementView;
class PieceBoardElementView;

// Callbacks for touches of the board. All components of the board that implement this are called.
class IBoardTouchListener {
public:
    virtual ~IBoardTouchListener() = default;
    virtual void OnPress() {}    // A finger has come down. The tutorial pauses.
    virtual void OnRelease() {}  // The finger is up: the tutorial continues. After a drag, called half a second late.
    // Returns true if handled: then the piece gets no tap.
    virtual bool OnTapPiece(Piece& /*tapped*/) { return false; }
    virtual void OnDropOnFog(Piece& /*dragged*/) {}
    // What it costs to clear the obstacle. Used to find the cheapest way to a piece out of reach. Empty if unknown.
    virtual std::optional<int> PriceToClear(const Piece& /*obstacle*/) const { return {}; }
    // The player has tapped a piece that no path reaches. `clearFirst`: the obstacle on the cheapest way; null if there
    // is none.
    virtual void OnOutOfReach(Piece& /*tapped*/, Handle<Piece> /*clearFirst*/) {}
    virtual void OnIdleTap(Piece& /*tapped*/) {}  // A tap had no effect, although the piece is within reach.
};

class BoardManipulatorComponent : public BoardHand, public ILockerComponent, public ITouchRegionListener {
public:
    static inline float DragTreshold = 0.25f;  // World units that a finger moves before a drag begins.

    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    // The frontmost view under the finger.
    Handle<BoardElementView> GetSelectedBoardElementView() const { return aim_.Frontmost(); }
    bool IsDragging() const { return drag_ && drag_->view; }
    bool IsMoving(const BoardElementView& view) const override;
    void StopDragAnimation(BoardPosition at) override;

    bool OnDown(Vec2 startPos, Vec2 pos) override;
    bool OnSet(Vec2 startPos, Vec2 pos) override;
    bool OnUp(Vec2 startPos, Vec2 pos) override;
    bool OnTap(Vec2 startPos, Vec2 pos) override;
    bool OnLost(Vec2 startPos, Vec2 pos) override;

    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

private:
    // A finger that is down on the board. If the finger begins a drag, it moves `view`, or the piece in `moving_cell`.
    // Both are empty once the drag has begun, and if the finger moves the camera instead.
    struct Press {
        int finger;
        Handle<BoardElementView> view{};             // Becomes `Drag::view` after DragTreshold.
        std::optional<BoardPosition> moving_cell{};  // Set instead of `view` until the piece there has landed.
    };
    struct Drag {
        Handle<BoardElementView> view;             // Null if it was destroyed during the drag.
        Handle<ITouchableBoardObjectLogic> logic;  // The owner of the view. Null for a piece.
        std::uint32_t ui_layers;                   // The value of Touch::ui_layers to restore after the drag.
        // Positions of the view (see DragPoint), not of the finger.
        Vec2 start, last_point = start, rest_at = start;
        BoardPosition last_cell = BoardPosition::Default;
        double rests_since = Clock::Now();
    };
    struct TapTarget {
        Handle<BoardElementView> view;
        Handle<Piece> landing_piece{};  // Gets the tap instead of `view`, as soon as it has landed.
    };
    struct FlightHome {
        Handle<PieceBoardElementView> view;
        BoardPosition cell;
    };

    // True if the current touch event comes from the finger of `press_`.
    bool IsOwnFinger() const { return press_ && press_->finger == camera_->FingerId(); }
    void BeginDrag(Vec2 at);
    Vec2 DragPoint(Vec2 finger) const;
    BoardPosition AimAt(PieceBoardElementView& view, Vec2 point) const;
    void MoveDragged(PieceBoardElementView& view, Vec2 point);
    void EndPress();  // Ends the touch, and also the drag if there is one. The dragged view isn't dropped anywhere.
    bool LetGo(std::optional<Vec2> at);
    bool IsIntendedDrop(BoardPosition from, BoardPosition to, Vec2 start, Vec2 end) const;
    void Drop(PieceBoardElementView& view, BoardPosition from, BoardPosition to);
    void Flick(BoardPosition from, Vec2 start, Vec2 end);
    void FlickWhenBuilt(BoardPosition from, Vec2 point);
    bool Tap(Piece& piece, Vec2 pos);
    bool TapWhenLanded(const Handle<Piece>& piece, Vec2 pos);
    void FlyHome(PieceBoardElementView& view, BoardPosition from);
    void StopAnimation();
    std::vector<Handle<IBoardTouchListener>> TouchListeners() const;
    void TellRelease();

    Handle<BoardController> board_;
    Handle<CameraManipulator> camera_;
    Aim aim_;
    std::shared_ptr<Object> flight_ = New<Object>();  // Tag of the tweens that move a view to its cell.
    // If the finger stops during a drag, the dragged view moves to the middle of its cell, and `settles_` becomes true.
    // It becomes false when the finger moves on, but not when the drag ends. So if the last dragged view is still
    // flying back to its cell, the next drag puts it there at once.
    bool settles_ = false;

    // Each of these is set only during its part of a touch:
    std::optional<Press> press_;             // While the finger is down.
    std::optional<Drag> drag_;               // Once the finger has moved by DragTreshold, until `press_` ends.
    std::optional<TapTarget> tap_;           // Until OnTap, as long as a single finger stays in its first cell.
    std::optional<FlightHome> flying_home_;  // After a drag without a drop. May go on during the next touch.
};
