// The bubble above a customer. It shows the ordered dish and hops from time to time. A tap on the bubble works like a
// tap on the customer.
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "pieces/touch_reaction.h"
#include "trade/customer.h"
#include "trade/order_mark.h"
#include "views/ui_board_view.h"

namespace {
class OrderBubbleView : public UIBoardView {
public:
    static void Describe(Fields<OrderBubbleView>& f) {
        f.Bind("canvas/#panel/jump/back", &OrderBubbleView::back_)
            .Bind("canvas/#panel/jump/anchor", &OrderBubbleView::dish_)
            .Bind("canvas/#panel/jump/mark", &OrderBubbleView::mark_)
            .Bind("canvas/#panel/jump/clock", &OrderBubbleView::clock_);
        f.Handler("OnClick", &OrderBubbleView::OnClick);
    }
    using UIBoardView::Init;
    void Init(Piece& piece) override {
        UIBoardView::Init(piece);
        UpdateView();
    }
    bool IsTop() const override { return true; }
    void UpdateView() override {
        const auto customer = Customer();
        const auto order = customer ? customer->Order : nullptr;
        if (!order) return;
        changes_ = order->OnChanged.Connect(this, &OrderBubbleView::Refresh);
        Refresh();
    }
    void OnDrag(bool isEnd) override {
        UIBoardView::OnDrag(isEnd);
        if (const auto customer = Customer()) customer->SetPaused(!isEnd);
    }

protected:
    void ResetViewOnDestroy() override {
        if (const auto customer = Customer()) customer->SetPaused(false);
        changes_ = {};
        UIBoardView::ResetViewOnDestroy();
    }

private:
    Handle<CustomerComponent> Customer() const {
        return Context ? Context->GetComponent<CustomerComponent>() : nullptr;
    }
    void Refresh() {
        const auto order = Customer()->Order;
        if (!order) return;  // Null if the order has just been closed.
        const bool rush = OrderRushService::IsChosenCustomer(order->Customer);
        back_->SetColor(rush ? Color{1, 0.92F, 0.02F, 1} : Color{});
        dish_->SetSprite(order->Def.Uid);
        dish_->SetAlpha(order->State() == OrderState::InProgress ? 0.5F : 1);
        OrderMark::Show(order->State(), *mark_, *clock_);
    }
    void OnClick() {
        if (!Context || Context->Board()->BoardLogic()->IsLockedCell(Context->CachedPosition())) return;
        if (const auto tap = Context->GetComponent<TouchReactionComponent>()) tap->Touch(Context->CachedPosition());
    }

    Handle<Image> back_, dish_, mark_;
    Handle<SceneObject> clock_;
    Connection changes_;
};
const InTemplates<OrderBubbleView, UIBoardView> registered("OrderBubbleView");
}  // namespace
