// What hangs over a fog: the padlocks that name what is missing, and the bar of lamplight. Silver mist has the same
// bar.
#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "views/ui_board_view.h"

class LockView : public BoardElementView {
public:
    static void Describe(Fields<LockView>& f);
    // `level`: a number, "?" or nothing; `piece`: the name of a type, or nothing.
    void SetCondition(const std::string& level, const std::string& piece, bool isLevelUnlock, bool isPieceUnlock);
    void SyncRendererLayers(BoardPosition position) override;  // as if it stood one row lower

private:
    Handle<Box> level_lock_, piece_lock_, level_check_, piece_check_;
    Handle<Label> label_;
    Handle<Image> icon_;
};

class IPaidInParts {  // a component of the piece
public:
    virtual ~IPaidInParts() = default;
    virtual int Price() const = 0;
    virtual int AlreadyPaid() const = 0;
};

// Its pale part shows what the player could pay, and blinks while there is any.
class FogProgressView : public UIBoardView {
public:
    static void Describe(Fields<FogProgressView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;
    void UpdateProgress(Hook onComplete = {});  // up to what is paid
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
