#include "windows/shop/order_sheet.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/timer_price.h"
#include "engine/scene/moves.h"
#include "ui/burst.h"
#include "ui/button_look.h"
#include "ui/hint_arrows.h"
#include "ui/hint_line.h"
#include "ui/loose_picture.h"
#include "ui/window.h"

using enum OrderState;

namespace {
const InTemplates<OrderSheet> sheet("OrderSheet");

class NeededIngredient : public ListItem<IngredientNeed> {
public:
    static void Describe(Fields<NeededIngredient>& f) {
        f.Bind("anchor/icon", &NeededIngredient::icon_).Bind("label", &NeededIngredient::label_);
    }
    void OnFill() override {
        icon_->SetSprite(Item().Ingredient);
        label_->SetText(Item().Text);
        Owner()->box->SetAlpha(Item().Alpha);
    }

private:
    Handle<Image> icon_;
    Handle<Label> label_;
};
const InTemplates<NeededIngredient, AnyListItem> ingredient("NeededIngredient");
}  // namespace

void OrderSheet::Describe(Fields<OrderSheet>& f) {
    f.Bind("stage/shine", &OrderSheet::shine_).Bind("readyMark", &OrderSheet::ready_);
    f.Bind("resultAnchor/result", &OrderSheet::result_).Bind("hero/iconHero/icon", &OrderSheet::hero_);
    f.Bind("hero/heroEventBack", &OrderSheet::rush_).Bind("recipe/container", &OrderSheet::ingredients_);
    f.Bind("reward/rewardTitle", &OrderSheet::title_).Bind("reward/label", &OrderSheet::rewards_);
    f.Bind("timer", &OrderSheet::timer_).Bind("timer/label", &OrderSheet::time_);
    f.Bind("btnComplete", &OrderSheet::cook_).Bind("btnBuy", &OrderSheet::skip_);
    f.Bind("tutorAnchor", &OrderSheet::tutor_);
}
void OrderSheet::OnCreated() {
    cook_->OnClick.Connect(this, &OrderSheet::OnButton);
    skip_->OnClick.Connect(this, &OrderSheet::OnSkip);
}

void OrderSheet::Show(Handle<Order> order) {
    StopFlying();
    order_ = order;
    customer_ = order ? CustomerComponent::Of(order->Customer) : nullptr;
    claimed_ = false;
    states_.Stop(), ticks_.Stop();
    Owner()->SetActive(bool(customer_));
    if (!customer_) return;
    states_ = order->OnChanged.Connect(this, &OrderSheet::OnState);
    ticks_ = customer_->Timer->OnTimeChanged.Connect(this, &OrderSheet::ShowTime);
    result_->SetSprite(order->Def.Uid);
    hero_->SetSprite(PieceType::Parse(order->Customer) + "_Icon");
    rush_->SetActive(OrderRushService::IsChosenCustomer(order->Customer));
    title_->SetText(Format(LocalizationService::Get("common.message.reward"), ""));
    rewards_->SetText(CurrencyText::Icons(order->Def.Rewards));
    for (const auto& button : {cook_, skip_}) {
        Tween::Kill(button->Owner());
        button->Owner()->SetScale({1, 1, 1});
    }
    cook_->Owner()->SetActive(order->State() != InProgress);
    skip_->Owner()->SetActive(order->State() == InProgress);
    Refresh();
    PointAtButton();
}

void OrderSheet::Refresh() {
    const auto state = order_->State();
    SetText(*cook_, LocalizationService::Get(state == Complete ? "common.button.claim" : "common.button.produce"));
    timer_->SetActive(state == InProgress);
    shine_->SetActive(state == Complete);
    ready_->SetActive(state == Complete);
    ShowIngredients();
    ShowTime();
}
void OrderSheet::ShowIngredients() {
    const bool needed = order_->State() == Waiting || order_->State() == Enough;
    std::vector<IngredientNeed> needs;
    for (const auto& [currency, amount] : order_->Def.Prices)
        needs.push_back({currency, needed ? CurrencyText::PartOf(CurrencyHelper::Balance(currency), amount, true) : "",
                         needed ? 1 : 0.5F});
    ingredients_->Fill<NeededIngredient>(needs);
}
void OrderSheet::ShowTime() {
    if (!customer_ || !order_ || order_->State() != InProgress) return;
    const auto& timer = *customer_->Timer;
    time_->SetText(DateTimeExtension::GetTimeLeftText(timer.CompleteTime));
    const bool free = TimerPrice::IsFree(timer);
    SetText(*skip_, free ? LocalizationService::Get("common.button.free") : CurrencyText::Of(TimerPrice::Get(timer)));
    SetColor(*skip_, free ? ButtonColor::Green : ButtonColor::Blue);
}

void OrderSheet::OnButton() {
    if (!customer_ || !order_) return;
    if (order_->State() != Complete) return customer_->Cook();
    claimed_ = customer_->HasRoom();
    if (claimed_) PlaySound(SoundId::OrderClaim);
    else HintLine::AddNoFreeSpaceError();
    Window::Of(*Owner())->Close();
}
void OrderSheet::HandOut() {
    const auto customer = std::exchange(customer_, nullptr);
    if (std::exchange(claimed_, false) && customer) customer->GetReward();
    Show(nullptr);
}
void OrderSheet::OnSkip() {
    if (customer_ && order_->State() == InProgress)
        TimerPrice::FastComplete(*customer_->Timer, "skip_order", order_->Def.Uid);
}

void OrderSheet::OnState(OrderState from, OrderState to) {
    rush_->SetActive(OrderRushService::IsChosenCustomer(order_->Customer));
    // If the state is the same, only the glow has changed: an order rush has begun, ended or chosen a customer.
    if (to == Reward || to == from) return;
    if (to == InProgress) {
        JumpIngredients();
        SwapButtons(*skip_, *cook_);
    } else if (from == InProgress) {
        PlaySound(SoundId::OrderComplete);
        SwapButtons(*cook_, *skip_);
    }
    Refresh();
    PointAtButton();
}
void OrderSheet::PointAtButton() {
    const auto* window = Window::Of(*Owner());
    if (TutorialProgressService::IsCompeted(Lesson::FirstOrder) || !order_ || !window->IsOpen()) return;
    auto& arrows = Window::Of(*Owner())->Hints();
    // While ingredients are missing, the lesson's arrow shows them on the board instead.
    const auto state = order_->State();
    if (state == Enough || state == Complete) arrows.ShowArrow(*tutor_, 5);
    else arrows.HideArrow(*tutor_);
}

// The ingredients jump into the dish one after the other, the last one first.
void OrderSheet::JumpIngredients() {
    StopFlying();
    constexpr double kApart = 0.1, kFlight = 1;
    for (int i = ingredients_->Size() - 1, n = 0; i >= 0; --i, ++n) {
        const auto from = ingredients_->At<NeededIngredient>(i);
        auto* copy =
            AddPicture(*Owner(), from->Item().Ingredient, {124, 124}, from->Owner()->box->InWorld({0.5F, 0.7F}));
        flying_.emplace_back(copy);
        const double start = n * kApart;
        Tween(this)
            .Tagged(copy)
            .Insert(start,
                    WorldJumpTo(copy, result_->Owner()->box->InWorld({0.5F, 0.4F}), 3, 1, kFlight).Ease(Ease::InSine))
            .Insert(start, ScaleTo(copy, 1.5, kFlight / 2).Ease(Ease::InSine))
            .Insert(start + kFlight / 2, ScaleTo(copy, 0.8, kFlight * 0.4).Ease(Ease::InSine))
            .Insert(start + kFlight * 0.9, ScaleTo(copy, {0, 0, 1}, kFlight * 0.1))
            .CallAt(start + kFlight * 0.9,
                    [this, copy = Handle(copy)] {
                        if (copy) Burst(*result_->Owner(), "IngredientFlyUIParticle");
                    })
            .Call([copy = Handle(copy)] {
                if (copy) copy->Destroy();
            });
    }
}
void OrderSheet::StopFlying() {
    for (const auto& copy : std::exchange(flying_, {}))
        if (copy) copy->Destroy();
}
