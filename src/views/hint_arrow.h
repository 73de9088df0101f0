// An arrow on the board that shows the player where to continue. A piece has at most one arrow, above its picture and
// its panels. The arrow moves with the piece, and disappears when the player taps or drags the piece. If there is no
// room above a panel, the arrow points at the panel from the side, so that no text is covered. Panels of other pieces
// are in front of the arrow.
//
//     HintArrowView::Over(*piece, {.focus = true});  // Disappears by itself.
#pragma once
#include "board/piece.h"
#include "render/board_element_view.h"

struct HintArrowOptions {
    Vec2 offset{};
    bool focus = false;  // Also moves the camera to the arrow.
    bool loop = false;   // False: disappears after some seconds.
    double delay = 0;    // Seconds until the arrow appears.
};

class UIBoardView;

class HintArrowView : public BoardElementView {
public:
    using Options = HintArrowOptions;
    static void Describe(Fields<HintArrowView>&) {}

    // These functions show an arrow and return it, or null if there is no board. If the piece has an arrow already,
    // they return that one.
    static Handle<HintArrowView> Over(Piece& piece, const Options& options = {});
    // If there is a piece in the cell, other than fog, the arrow belongs to that piece.
    static Handle<HintArrowView> Over(BoardPosition cell, const Options& options = {});
    static Handle<HintArrowView> Over(UIBoardView& panel, const Options& options = {});
    // For any other object over the board. The arrow doesn't move with the object.
    static Handle<HintArrowView> At(SceneObject& target, const Options& options = {});

    static Handle<HintArrowView> Of(const Piece& piece);  // Null if the piece has no arrow.
    static void RemoveFrom(const Piece& piece);
    static Handle<HintArrowView> Latest() { return latest_ && latest_->shown_ ? latest_ : nullptr; }

    void Remove();       // Fades out. Further calls have no effect.
    Signal<> OnRemoved;  // Raised once, when the arrow starts to fade out.

    void SyncRendererLayers(BoardPosition position) override;  // Draws the arrow in front of all else on its layer.
    void LateUpdate() override;

protected:
    void ResetViewOnDestroy() override;

private:
    static Handle<HintArrowView> Make(BoardPosition at);
    void Place();
    void Show(const Options& options);

    Handle<Piece> piece_;
    Handle<UIBoardView> panel_;
    BoardPosition cell_;
    Vec2 offset_;
    Connection tapped_, lifted_;
    bool shown_ = false;
    bool follows_ = false;  // False: the arrow stays at a fixed position.
    static inline Handle<HintArrowView> latest_;
};
