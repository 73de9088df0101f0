#include "views/bubble_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "render/piece_board_element_view.h"
#include "ui/button_look.h"

static const InTemplates<BubbleView, UIBoardView> registered("BubbleView");

void BubbleView::Describe(Fields<BubbleView>& f) {
    f.Bind("canvas/#panel/message", &BubbleView::message_).Bind("canvas/#panel/buttonAccept", &BubbleView::accept_);
    f.Bind("canvas/#panel/buttonBuy", &BubbleView::buy_);
    f.Handler("OnClick", &BubbleView::OnClick).Handler("OnClickBuy", &BubbleView::OnClickBuy);
}

void BubbleView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    buy_->Owner()->SetActive(false);
}
Vec2 BubbleView::offset() const { return {0, Context && Context->PieceType() == PieceType::Fog ? 0.1F : 0}; }

void BubbleView::SetData(const std::string& message, const std::string& button, Later<Piece&> onClick,
                         bool isIgnoreHide) {
    message_->SetText(message);
    WidenFor(*message_);
    SetText(*accept_, button);
    accept_->Owner()->SetActive(!button.empty());
    buy_->Owner()->SetActive(false);
    Stack(false);
    on_click_ = std::move(onClick);
    closing_ = {};
    if (isIgnoreHide) return;
    closing_ = Context->Board()->Events().On<ClosePieceUI>().Connect(this, [this](const ClosePieceUI& event) {
        if (event.Keep != Context->CachedPosition()) Change(false);
    });
}
void BubbleView::SetBuyButton(const std::string& button, Later<Piece&> onClick) {
    SetText(*buy_, button);
    buy_->Owner()->SetActive(true);
    Stack(accept_->Owner()->IsOn());
    on_click_buy_ = std::move(onClick);
}
// Moves the second button above the first one, and makes the panel higher. `on` false: back to the normal layout.
void BubbleView::Stack(bool on) {
    if (std::exchange(is_stacked_, on) == on) return;
    const Vec2 more{0, on ? 68.0F : -68.0F};
    auto& buy = *buy_->Owner()->box;
    buy.SetAt(buy.At() + more);
    GetViewTransform().SetSize(GetViewTransform().Size() + more);
}

// Buttons do nothing while the bubble is closing.
void BubbleView::Invoke(const Later<Piece&>& action) {
    if (!IsShow() || !Context || Context->Board()->BoardLogic()->IsLockedCell(Context->CachedPosition())) return;
    const auto piece = Share(Context.Get());
    const auto now = action;
    now(*piece);
    if (const auto view = piece->ActorView()) view->OnTapCallback();
}

void BubbleView::Change(bool isShow) {
    UIBoardView::Change(isShow);
    if (isShow) Context->Board()->Events().Raise(PieceBubbleOpened{Context});
}
void BubbleView::ResetViewOnDestroy() {
    on_click_ = on_click_buy_ = {};
    closing_ = {};
    UIBoardView::ResetViewOnDestroy();
}
