// A speech bubble above a piece, with a question and one or two buttons.
//     const auto bubble = Handle<BubbleView>(...);
//     bubble->SetData(question, answer, {this, &Fog::OnPay});
//     bubble->Change(true);
// A touch elsewhere on the board closes the bubble, unless `isIgnoreHide` is true.
#pragma once
#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "views/ui_board_view.h"

class BubbleView : public UIBoardView {
public:
    static void Describe(Fields<BubbleView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;

    void SetData(const std::string& message, const std::string& button, Later<Piece&> onClick,
                 bool isIgnoreHide = false);
    // Adds a second button, above the first one if that is visible.
    void SetBuyButton(const std::string& button, Later<Piece&> onClick);
    void OnClick() { Invoke(on_click_); }
    void OnClickBuy() { Invoke(on_click_buy_); }

    bool IsTop() const override { return true; }
    Vec2 offset() const override;
    void Change(bool isShow) override;
    void SyncRendererLayers(BoardPosition position) override { StandInFront(position); }

protected:
    void ResetViewOnDestroy() override;

private:
    void Invoke(const Later<Piece&>& action);
    void Stack(bool on);
    Handle<Label> message_;
    Handle<Button> accept_, buy_;
    Later<Piece&> on_click_, on_click_buy_;
    Connection closing_;
    bool is_stacked_ = false;
};
