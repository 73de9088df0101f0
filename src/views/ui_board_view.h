// A panel above a piece: a bubble, a timer, a progress bar, a warning. It is made, shown and hidden through the piece's
// ViewDefinitionComponent: AddView, then Change.
//
// Priorities: 0 to 9 are the lowest group, 10 to 19 the next one, and so on; of all panels of a piece that want to be
// seen only the highest group is. One below 0 pins a panel: it is always shown, and hides only after it got another.
//
// Its template has a part "#panel", which pops up and fades; what is drawn stands below that.
#pragma once
#include "engine/ui/box.h"
#include "render/board_element_view.h"
#include "views/view_type.h"

class Label;
class Piece;
class Tween;
class ViewDefinitionComponent;

class UIBoardView : public BoardElementView {
public:
    static void Describe(Fields<UIBoardView>& f);
    using BoardElementView::Init;
    virtual void Init(Piece& piece);  // kinds call it first, then set their priority and data

    ViewType ViewId = ViewType::None;
    virtual bool IsTop() const { return false; }  // it stands on the piece's picture, not beside it
    virtual Vec2 offset() const { return {}; }    // from there
    Rect Bounds() const;                          // in the world
    Box& GetViewTransform() const { return *panel_; }

    int Priority() const { return priority < 0 ? priority : priority / 10; }  // its group
    void SetPriority(int raw) { priority = raw; }
    int DefaultPriority() const { return defaultPriority; }

    bool IsShow() const { return is_show_; }      // it wants to be seen
    bool IsDraget() const { return is_draget_; }  // hidden while its piece is on its way
    Later<> OnShow, OnHide;                       // once, when it is next seen or gone

    virtual void Change(bool isShow);
    // Answers whether it is shown now: never above a piece that the player can't reach.
    virtual bool UpdateVisibility(bool isVisible);
    virtual void UpdatePathFindVisibility() { UpdateVisibility(false); }  // which pieces can be reached has changed
    virtual void UpdateView() {}                                          // before each change
    virtual void OnDrag(bool isEnd);
    virtual void OnSwap(bool isEnd);
    virtual void OnViewInContainerToggle(UIBoardView& /*view*/, bool /*state*/) {}  // of the same piece
    virtual void Attention();                                                       // jumps once
    // Where there is no room above its piece it hangs below; near the side it comes in, and still points at the piece.
    // So it stays as the board moves under it, until it is hidden.
    void FitToScreen();
    bool HangsBelow() const { return hangs_; }
    void LateUpdate() override;
    virtual void SetOffset(Vec2 value);

protected:
    void StandInFront(BoardPosition position);  // of all marks and bars, those of its neighbours too
    void WidenFor(Label& message);              // so that it stays in one line, as large as it wants to be
    virtual void ResetAnimation();
    virtual double DeafFor() const { return 0.45; }  // seconds; the second tap of a quick two still meant the piece
    void ResetViewOnDestroy() override;
    Handle<Piece> Context;
    int defaultPriority = 0;

private:
    void KeepReadable(float seen_height);
    Vec2 Extent() const;  // in units
    void GoTo(Vec2 place);
    static Rect PictureOf(const Piece& piece);
    void PointTail(float aside, bool hangs);
    void AddShowAnimation(Tween& sequence);
    void AddHideAnimation(Tween& sequence, double seconds);
    void Gone();

    Handle<Box> panel_;
    Handle<ViewDefinitionComponent> controller_;
    int priority = 0;
    bool is_show_ = false, is_draget_ = false;
    bool fits_ = false;  // it was brought into sight, and stays there
    bool hangs_ = false;
    Vec2 home_;        // where it stands while there is room
    float width_ = 0;  // as its template has it
    Rect seen_;        // of the board, as it was fitted
};

// A mark that something is wrong, with a star that bobs. Those of events are badges: small, on the shoulder of the
// picture, so that it shows what it is; and who touches one means the piece, unless another shows there.
class WarningBaseView : public UIBoardView {
public:
    static void Describe(Fields<WarningBaseView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;
    bool IsTop() const override { return ViewId == ViewType::WarningEvent || ViewId == ViewType::WarningWorkshop; }
    Vec2 offset() const override;
    void SetOffset(Vec2 value) override;
    bool Covers(Vec2 world) const override;
    void SetIsMain(bool isMain) {  // else it is pale, if its template has two
        if (main_) main_->SetAlpha(isMain ? 1 : 0);
    }
    bool UpdateVisibility(bool isVisible) override;
    void UpdatePathFindVisibility() override;

protected:
    void ResetAnimation() override;

private:
    Handle<Box> star_, main_;
};
