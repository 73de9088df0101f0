// Panels above a fog: padlocks for missing conditions, and a progress bar for lamplight. Silver mist uses the same bar.
#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "views/ui_board_view.h"

class LockView : public BoardElementView {
public:
    static void Describe(Fields<LockView>& f);
    // `level`: a number, or "?" if the fog can't be cleared in this version of the game. `piece`: the name of a piece
    // type. No padlock is shown for a `level` that is empty or 0, or for an empty `piece`.
    void SetCondition(const std::string& level, const std::string& piece, bool isLevelUnlock, bool isPieceUnlock);
    // Draws the padlocks further in front, with the z-order of the cell at Y - 1.
    void SyncRendererLayers(BoardPosition position) override;

private:
    Handle<Box> level_lock_, piece_lock_, level_check_, piece_check_;
    Handle<Label> label_;
    Handle<Image> icon_;
};

// The price of a piece and the amount paid so far, for FogProgressView. Implemented by a component of the piece.
class IPaidInParts {
public:
    virtual ~IPaidInParts() = default;
    virtual int Price() const = 0;
    virtual int AlreadyPaid() const = 0;
};

// A progress bar. Its pale part blinks, and shows how much the player could pay now.
class FogProgressView : public UIBoardView {
public:
    static void Describe(Fields<FogProgressView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;
    void UpdateProgress(Hook onComplete = {});  // Animates the bar to the amount paid.
    void UpdateFakeProgress(int balance);

protected:
    void ResetViewOnDestroy() override;

private:
    float WidthFor(int amount) const;
    void Grow(Box& bar, int to, double seconds, Hook onComplete);
    void SetText(int amount);
    void Blink(bool on);

    Handle<IPaidInParts> paid_for_;
    Handle<Label> label_;
    Handle<Box> line_, line_fake_;
    Handle<Image> light_;
    float bar_width_ = 230;
};
