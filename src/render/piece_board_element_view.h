// The view of one piece: shows whether the player can reach it, and answers the player's hand. While it is dragged a
// frame shows whether it may land there, and like pieces under it show that they would merge.
//
// Its template has a part "View" with the body, and a part "selection" with the frame; without a frame it gives no
// answer to a drag.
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

    bool joins = false;  // its like, from a free cell, as it is dragged now
    virtual void OnDragStart(BoardPosition at, Vec2 world);
    virtual void OnDrag(BoardPosition at, Vec2 world);  // does its work once for each new cell
    virtual void OnDragEnd(BoardPosition at, Vec2 world);
    virtual void OnTap(BoardPosition at, Vec2 world);
    Signal<> OnDragStartCallback, OnDragEndCallback, OnTapCallback;

    virtual void UpdateView() {}                // the piece's state changed
    virtual void ToggleLockView(bool enabled);  // out of the player's reach: grey, on shaded ground
    bool IsLockVisual() const { return is_lock_visual_; }
    virtual bool AvailiableLockTouchMessage() const { return true; }  // a tap out of reach is explained
    virtual void ToggleHighlight(bool enabled);                       // a hint, or a merge that a drag would make
    bool IsHighlighted() const { return highlighted_; }
    void SetLook(std::string_view material);  // of a state that lasts, as long as it is within reach; "": its own look
    void ToggleSelection(bool enabled, bool isValid);  // the frame
    bool IsMoved() const;                              // it isn't where its piece stands
    bool Covers(Vec2 world) const override;            // with its body, or with its badge
    bool Shows(Vec2 world) const;                      // its body, there
    Handle<BoardElementView> badge;                    // hangs beside the body
    Rect Outline() const;                              // of its body, from its foot; nothing while it has no picture

    Vec2 GetUIPosition(std::string_view key) const;  // where a bubble or timer of that name belongs, from its foot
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
    void RaiseDust();  // where it has landed

    Handle<Piece> piece_;
    Handle<SceneObject> body_, selection_;
    std::vector<std::pair<Handle<SpriteRenderer>, Color>> body_colors_;  // as its template has them
    OrderedMap<std::string, Vec2> anchors_;
    std::string look_;
    BoardPosition last_cell_;
    bool would_join_ = false;
    bool is_lock_visual_ = false, highlighted_ = false, in_hand_ = false;
    std::vector<Handle<BoardElementView>> locked_ground_;
    std::shared_ptr<MatchHoverAnimation> preview_;
};
