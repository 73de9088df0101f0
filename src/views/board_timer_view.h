// A panel above a piece, with the time that its work still takes. During the last seconds, a button completes the work
// free of charge. If the player needs a builder but all are busy, the work that ends first gets a button that completes
// it for a price. If a video ad can shorten the work, this button opens a window with all options instead.
//     const auto view = ...;  // ViewType::BoardTimer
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
        Hide,    // Paler: the player needs a builder, but another job ends first.
        Select,  // With a button that completes the timer for a price.
        Free     // With the same button, free of charge.
    };
    static void Describe(Fields<BoardTimerView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;

    // `location`: for analytics. A video ad is offered only for "skip_build".
    void SetTimer(Handle<TimerComponent> timer, std::string location = {});
    Handle<TimerComponent> Timer() const { return timer_; }
    // The states Hide and Select last until the player does something else (event ClosePieceUI).
    void SetState(State state, double duration);
    void UpdateView() override;
    void Attention() override;
    void OnClick();
    void OnClickOffer();

    Vec2 offset() const override { return {0, -0.2F}; }
    void OnDrag(bool isEnd) override;  // Pauses the timer while the piece moves.
    void OnSwap(bool isEnd) override;

protected:
    void ResetViewOnDestroy() override;

private:
    void Pause(bool isPaused);
    void ShowOffer();
    // Called when the player needs a builder but all are busy. `jobs`: the timers of all builders, sorted by their end.
    void OnAllBusy(const std::vector<Handle<TimerComponent>>& jobs);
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
