// The view of a piece. If the player can't reach the piece, the view is grey. While the piece is dragged, a frame shows
// whether it can be dropped in the cell below, and other pieces show that a drop would merge them.
//
// The template needs a child "View" with the picture, called the body here. A child "selection" with the frame is
// optional; without a frame, a drag shows none of this.
#pragma once
#include "board/piece.h"
#include "engine/draw/renderers.h"
#include "render/board_element_view.h"

class MatchHoverAnimation;

class PieceBoardElementView : public BoardElementView {
public:
    static void Describe(Fields<PieceBoardElementView>& f);
    using BoardElementView::Init;
    virtual void Init(BoardRenderer& context, Piece& piece);
    Handle<Piece> ShownPiece() const { return piece_; }
    Signal<PieceBoardElementView&> OnViewInited;

    // True during a drag if the cell below is free, and a drop would merge the piece with those beside it.
    bool joins_neighbours = false;
    virtual void OnDragStart(BoardPosition at, Vec2 world);
    // Called once per frame. Has an effect only if the cell or `joins_neighbours` has changed.
    virtual void OnDrag(BoardPosition at, Vec2 world);
    virtual void OnDragEnd(BoardPosition at, Vec2 world);
    virtual void OnTap(BoardPosition at, Vec2 world);
    Signal<> OnDragStartCallback, OnDragEndCallback, OnTapCallback;

    virtual void UpdateView() {}  // Call when the state of the piece has changed.
    // True: shows that the piece is out of reach, in grey and on darker ground.
    virtual void ToggleLockView(bool enabled);
    bool IsLockVisual() const { return is_lock_visual_; }
    // True: if the piece is out of reach, a tap shows the reason.
    virtual bool AvailiableLockTouchMessage() const { return true; }
    // Shows the piece bright and with an outline. For hints and merge previews.
    virtual void ToggleHighlight(bool enabled);
    bool IsHighlighted() const { return highlighted_; }
    // Sets a lasting material, such as sepia for a wonder that can't be used again yet. "": back to normal. A piece out
    // of reach stays grey.
    void SetLook(std::string_view material);
    // Shows or hides the frame. `isValid` false: the frame and the piece turn red.
    void ToggleSelection(bool enabled, bool isValid);
    bool IsOutOfPlace() const;               // True if the view isn't exactly at its piece's cell.
    bool Covers(Vec2 world) const override;  // True if the body or the badge is at this point.
    bool BodyCovers(Vec2 world) const;       // True if the body is at this point.
    Handle<BoardElementView> badge;          // Icon beside the body. Touches on it count for this piece.
    Rect Outline() const;                    // Bounds of the body, relative to the view. Empty if there is no picture.

    // Position of a bubble or timer, relative to the view. `key`: its name in the template's `anchors`.
    Vec2 GetUIPosition(std::string_view key) const;
    void SyncRendererLayers(BoardPosition position) override;
    void OnTaken() override;

protected:
    virtual void PlayTapSound();
    void ResetViewOnDestroy() override;

private:
    void CheckLock();
    void ShowLook();
    void ShowHalo();
    void LayFrame(BoardPosition at, bool valid);
    void EndPreview(bool leanBack);
    void RaiseDust();  // Shows an effect where the piece has landed.

    Handle<Piece> piece_;
    Handle<SceneObject> body_, selection_;
    std::vector<std::pair<Handle<SpriteRenderer>, Color>> body_colors_;  // Original colours from the template.
    OrderedMap<std::string, Vec2> anchors_;
    std::string look_;
    BoardPosition last_cell_;
    bool would_join_ = false;
    bool is_lock_visual_ = false, highlighted_ = false, in_hand_ = false;
    std::vector<Handle<BoardElementView>> locked_ground_;
    std::shared_ptr<MatchHoverAnimation> preview_;
};
