// An arrow on the board that shows the player where to go on. A piece has one at the most: it stands on the piece's
// picture and on all panels there, follows it, and is gone as soon as she taps or lifts it. Where there is no room
// above an open panel it points at that from the side, and covers nothing that is written there. Panels of its
// neighbours hang before it.
//
//     HintArrowView::Over(*piece, {.focus = true});  // fades by itself
#pragma once
#include "board/piece.h"
#include "render/board_element_view.h"

struct HintArrowOptions {
    Vec2 offset{};
    bool focus = false;  // the camera goes there
    bool loop = false;   // stays until it is removed
    double delay = 0;    // seconds before it shows
};

class UIBoardView;

class HintArrowView : public BoardElementView {
public:
    using Options = HintArrowOptions;
    static void Describe(Fields<HintArrowView>&) {}

    // None without a board. A piece that has one keeps it.
    static Handle<HintArrowView> Over(Piece& piece, const Options& options = {});
    static Handle<HintArrowView> Over(BoardPosition cell, const Options& options = {});  // its piece has it, but fog
    static Handle<HintArrowView> Over(UIBoardView& panel, const Options& options = {});
    static Handle<HintArrowView> At(SceneObject& target, const Options& options = {});  // whatever hangs over the board

    static Handle<HintArrowView> Of(const Piece& piece);  // the one that it has
    static void RemoveFrom(const Piece& piece);
    static Handle<HintArrowView> Latest() { return latest_ && latest_->shown_ ? latest_ : nullptr; }

    void Remove();       // fades; one that is going already isn't touched
    Signal<> OnRemoved;  // it begins to go; once

    void SyncRendererLayers(BoardPosition position) override;  // before all else in its layer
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
    bool follows_ = false;  // a piece or a panel, until that is gone
    static inline Handle<HintArrowView> latest_;
};
