// The board under the player's finger. A press picks a view; a finger that moves on drags it, half a unit above the
// fingertip, or right at the mouse; letting go drops it, which queues the drop action; a tap plays the piece's
// reaction. What a finger picks and where it would drop, aim.h knows. The camera stays still while a piece is pressed,
// and pans when there is nothing to drag. One finger plays; while a second one is down, what it holds waits and the two
// zoom.
//
// Workers, drop targets and touchable objects that are no pieces are offered what concerns them first. What the rest of
// the game does about a touch (the tutorial, messages, hints) is behind IBoardTouchGuide.
#pragma once
#include <optional>
#include "board/camera_manipulator.h"
#include "board/lockers.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "merge/aim.h"
#include "render/board_hand.h"

class BoardElementView;
class PieceBoardElementView;

// What others do when the board is touched: any component of the board may be one. All of them are told.
class IBoardTouchGuide {
public:
    virtual ~IBoardTouchGuide() = default;
    virtual void OnPress() {}                                     // the tutorial pauses, flying visitors wait
    virtual void OnRelease() {}                                   // the tutorial goes on
    virtual bool OnTapPiece(Piece& /*tapped*/) { return false; }  // whether it takes the tap, in place of the piece
    virtual void OnDropOnFog(Piece& /*dragged*/) {}
    virtual std::optional<int> PriceToClear(const Piece& /*obstacle*/) const { return {}; }  // none: not by it
    virtual void OnOutOfReach(Piece& /*tapped*/, Handle<Piece> /*clearFirst*/) {}
    virtual void OnIdleTap(Piece& /*tapped*/) {}  // within reach, but it does nothing by itself
};

class BoardManipulatorComponent : public BoardHand, public ILockerComponent, public ITouchRegionListener {
public:
    static inline float DragTreshold = 0.25f;  // a finger that moved further drags

    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    Handle<BoardElementView> GetSelectedBoardElementView() const { return aim_.Frontmost(); }  // under the finger
    bool IsDragging() const { return static_cast<bool>(dragged_); }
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
    void BeginDrag(Vec2 at);
    Vec2 DragPoint(Vec2 finger) const;
    BoardPosition AimAt(PieceBoardElementView& view, Vec2 point) const;
    void MoveDragged(PieceBoardElementView& view, Vec2 point);
    void EndDrag();  // of whatever kind, always
    bool LetGo(std::optional<Vec2> at);
    bool IsMeant(BoardPosition from, BoardPosition to, Vec2 point) const;  // a drop, not a tap with a tremble
    void Drop(PieceBoardElementView& view, BoardPosition from, BoardPosition to);
    void Flick(BoardPosition from, Vec2 start, Vec2 end);
    void FlickHouse(BoardPosition from, Vec2 point);
    bool Tap(Piece& piece, Vec2 pos);
    bool TapOnceItStands(const Handle<Piece>& piece, Vec2 pos);
    void FlyHome(PieceBoardElementView& view, BoardPosition from);
    void StopAnimation();
    std::vector<Handle<IBoardTouchGuide>> Guides() const;
    void TellRelease();

    Handle<BoardController> board_;
    Handle<CameraManipulator> camera_;
    Aim aim_;
    std::shared_ptr<Object> flight_ = New<Object>();  // tags the view's way to its cell or home

    std::optional<int> finger_;                     // that plays
    bool is_touch_ = true;                          // it alone, and it has not gone to another cell
    Handle<BoardElementView> touched_;              // by it as it came down: a tap means this and nothing else
    std::optional<BoardPosition> moving_;           // pressed while a merge or a drop still moves what stands there
    Handle<Piece> soon_;                            // it, which a tap means as soon as it stands
    Handle<BoardElementView> pressed_, dragged_;    // pressed: until the finger has gone far enough to drag it
    Handle<ITouchableBoardObjectLogic> its_logic_;  // of what is dragged; none for a piece
    Handle<PieceBoardElementView> flying_home_;
    BoardPosition home_ = BoardPosition::Default;  // the cell that it flies to
    Vec2 drag_start_, last_point_, rest_at_;       // of the point that drags, not of the finger
    double rests_since_ = 0;
    BoardPosition last_cell_;
    bool first_move_ = false, settles_ = false;
    std::optional<std::uint32_t> ui_layers_;  // set aside while a drag runs
};
