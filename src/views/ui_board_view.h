// The base class of panels above a piece: bubbles, timers, progress bars, warnings. The piece's ViewDefinitionComponent
// creates them with AddView(). Change(true) shows a panel, Change(false) hides it.
//
// Priorities: 0 to 9 are the lowest group, 10 to 19 the next one, and so on. If a piece shows several panels, only
// those of the highest group are visible. A priority below 0 pins a panel: it is always visible, and can only be hidden
// after it got another priority.
//
// The template needs a part "#panel" that contains all graphics. This part is scaled and faded when the panel appears
// or disappears.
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
    virtual void Init(Piece& piece);  // Derived classes call this first, then set their priority and data.

    ViewType ViewId = ViewType::None;
    // True: the panel is at the top of the piece's picture. False: at the position from the piece's template.
    virtual bool IsTop() const { return false; }
    virtual Vec2 offset() const { return {}; }  // Added to the position that IsTop() chooses.
    Rect Bounds() const;                        // In world units.
    Box& GetViewTransform() const { return *panel_; }

    int Priority() const { return priority < 0 ? priority : priority / 10; }  // The priority group. Below 0: pinned.
    void SetPriority(int raw) { priority = raw; }
    int DefaultPriority() const { return defaultPriority; }

    bool IsShow() const { return is_show_; }      // True after Change(true), even if a higher group is visible instead.
    bool IsDraget() const { return is_draget_; }  // True while the panel is hidden because the piece moves.
    Later<> OnShow, OnHide;                       // Called once, when the panel next appears or disappears.

    virtual void Change(bool isShow);
    // Shows or hides the panel. Above a piece that the player can't reach, only pinned panels appear. Returns false if
    // the panel is hidden, except during a drag.
    virtual bool UpdateVisibility(bool isVisible);
    virtual void UpdatePathFindVisibility() { UpdateVisibility(false); }  // Called when the piece is out of reach.
    virtual void UpdateView() {}                                          // Updates the content. Called by Change().
    virtual void OnDrag(bool isEnd);
    virtual void OnSwap(bool isEnd);
    // Called when a panel of the same piece appears or disappears.
    virtual void OnViewInContainerToggle(UIBoardView& /*view*/, bool /*state*/) {}
    virtual void Attention();  // Makes the panel jump once.
    // Keeps the panel on the screen while the camera moves, until the panel is hidden. If there is no room above the
    // piece, the panel hangs below it. At the sides of the screen, the panel moves inwards. Its tail still points at
    // the piece.
    void FitToScreen();
    bool HangsBelow() const { return hangs_; }
    void LateUpdate() override;
    virtual void SetOffset(Vec2 value);

protected:
    void StandInFront(BoardPosition position);  // Draws the panel in front of the marks and bars of all pieces.
    void WidenFor(Label& message);              // Widens the panel, up to a limit, so that the text fits in one line.
    virtual void ResetAnimation();
    // How long a new panel ignores taps, in seconds: the second tap of a double tap is still meant for the piece.
    virtual double SecondsIgnoringTaps() const { return 0.45; }
    void ResetViewOnDestroy() override;
    Handle<Piece> Context;
    int defaultPriority = 0;

private:
    void KeepReadable(float seen_height);
    Vec2 Extent() const;  // In world units.
    void GoTo(Vec2 place);
    static Rect PictureOf(const Piece& piece);
    void PointTail(float aside, bool hangs);
    void AddShowAnimation(Tween& sequence);
    void AddHideAnimation(Tween& sequence, double seconds);
    void FinishHiding();

    Handle<Box> panel_;
    Handle<ViewDefinitionComponent> controller_;
    int priority = 0;
    bool is_show_ = false, is_draget_ = false;
    bool fits_ = false;  // True after FitToScreen(), until the panel is hidden.
    bool hangs_ = false;
    Vec2 home_;        // The panel's position, unless it must move to stay on the screen.
    float width_ = 0;  // The panel's width in the template. 0: not read yet.
    Rect seen_;        // The visible area at the last FitToScreen().
};

// A mark on a piece that needs the player's attention, with an icon that floats up and down. Marks for events are
// badges: small, and at the top of the picture, so that the picture stays visible. A touch on a badge counts for its
// piece, unless another piece is visible at that point.
class WarningBaseView : public UIBoardView {
public:
    static void Describe(Fields<WarningBaseView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;
    bool IsTop() const override { return ViewId == ViewType::WarningEvent || ViewId == ViewType::WarningWorkshop; }
    Vec2 offset() const override;
    void SetOffset(Vec2 value) override;
    bool Covers(Vec2 world) const override;
    // False: shows the pale icon, if the template has one.
    void SetIsMain(bool isMain) {
        if (main_) main_->SetAlpha(isMain ? 1 : 0);
    }
    bool UpdateVisibility(bool isVisible) override;
    void UpdatePathFindVisibility() override;

protected:
    void ResetAnimation() override;

private:
    Handle<Box> star_, main_;
};
