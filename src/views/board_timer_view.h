// The time until something is done, above its piece. Its button ends the wait for a price, and for nothing when next to
// no time is left; where a film may shorten it, she chooses first.
//     const auto view = ...;  // of ViewType::BoardTimer
//     view->SetTimer(&timer, "skip_build");
//     view->Change(true);
#pragma once
#include "core/timer.h"
#include "engine/ui/controls.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "views/ui_board_view.h"

class Animator;

class BoardTimerView : public UIBoardView {
public:
    enum class State {
        Normal,
        Hide,    // pale: it isn't the one to wait for
        Select,  // its button offers to end it
        Free     // the same, for nothing
    };
    static void Describe(Fields<BoardTimerView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;

    void SetTimer(Handle<TimerComponent> timer, std::string location = {});  // under which its price is reported
    Handle<TimerComponent> Timer() const { return timer_; }
    void SetState(State state, double duration);  // Hide and Select: until the player touches the board
    void UpdateView() override;
    void Attention() override;
    void OnClick();
    void OnClickOffer();

    Vec2 offset() const override { return {0, -0.2F}; }
    void OnDrag(bool isEnd) override;  // the time stands still while the piece is on its way
    void OnSwap(bool isEnd) override;

protected:
    void ResetViewOnDestroy() override;

private:
    void Pause(bool isPaused);
    void ShowOffer();
    void OnAllBusy(const std::vector<Handle<TimerComponent>>& jobs);  // the first one ends next
    Handle<Box> pulse_, hourglass_, bar_;
    Handle<Label> label_;
    Handle<Button> button_;
    Handle<Animator> offer_;
    bool offers_ = false;
    Handle<TimerComponent> timer_;
    std::string location_;
    Connection changes_, attention_, closing_, busy_;
    State state_ = State::Normal;
};
