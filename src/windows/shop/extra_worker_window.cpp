// Window of the extra builder, who works for a limited time. It sells this builder, shows how long they stay, and says
// goodbye.
#include "board/first_board.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_text.h"
#include "economy/shop_catalogue.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "engine/ui/graphic.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/window.h"

namespace {
using enum ExtraWorkerState;

constexpr auto kBuyCount = Currency::WorkerBuyCount;

Handle<WorkersComponent> Workers() { return BoardPart<WorkersComponent>(); }
std::string WorkerText(const std::string& key) { return LocalizationService::Get("window.worker." + key); }

// Returns the offer for the next extra builder. The table has an offer for each hire in a row: the first, the second,
// and so on. If the store doesn't sell the right one, returns the one before.
std::optional<ShopDef> Offer() {
    const auto catalogue = GameData<ShopDataManager>();
    const auto offers = catalogue ? catalogue->Products(Currency::Worker) : std::vector<ShopDef>();
    for (int i = std::min(CurrencyHelper::Balance(kBuyCount), static_cast<int>(offers.size()) - 1); i >= 0; --i)
        if (const auto& offer = offers[static_cast<std::size_t>(i)];
            offer.Price.Currency != Currency::Cash || !StoreService::PriceText(offer.PurchaseKey).empty())
            return offer;
    return {};
}

class ExtraWorkerWindow : public Showing<ExtraWorkerOffer, Popup> {
public:
    static void Describe(Fields<ExtraWorkerWindow>& f) {
        f.Bind("#bust", &ExtraWorkerWindow::bust_).Bind("#message1", &ExtraWorkerWindow::first_);
        f.Bind("#message2", &ExtraWorkerWindow::second_).Bind("#counter", &ExtraWorkerWindow::counter_);
        f.Bind("#time", &ExtraWorkerWindow::time_).Bind("#buy", &ExtraWorkerWindow::buy_);
        f.Bind("#accept", &ExtraWorkerWindow::accept_);
        f.Handler("OnClickBuy", &ExtraWorkerWindow::OnClickBuy).Handler("OnClickAccept", &ExtraWorkerWindow::Leave);
    }
    void OnCreated() override { close->OnClick.Connect(this, &ExtraWorkerWindow::Leave); }
    void OnShow() override;
    void OnBack() override {}  // Only the buttons close this window.
    void OnClose() override;

private:
    bool IsOffer() const { return state_ == Purchase || state_ == Sale; }
    void Leave() { Close(); }
    void OnClickBuy();
    void OnHired();
    void ShowTime();

    Handle<Image> bust_;
    Handle<Label> first_, second_, counter_, time_;
    Handle<Button> buy_, accept_;
    ExtraWorkerState state_ = Purchase;
    std::optional<ShopDef> offer_;
    bool buying_ = false, hired_ = false;
    Connection ticks_, end_;
};
const InTemplates<ExtraWorkerWindow, Popup> registered("ExtraWorkerWindow");

void ExtraWorkerWindow::OnShow() {
    buying_ = hired_ = false;
    offer_ = Offer();
    state_ = Model().State;
    if (state_ == Purchase && offer_ && !offer_->SaleKey.empty()) state_ = Sale;
    SetTitle(WorkerText("offer.title"));
    constexpr const char* kWords[]{"purchase", "sale", "onboard", "leaving"};
    constexpr const char* kMoods[]{"Normal", "Happy", "Happy", "Sad"};
    const std::string words = std::string("offer.") + kWords[static_cast<int>(state_)] + ".message";
    const auto constants = GameData<ConstantsDataManager>();
    const int days = constants ? constants->ExtraWorkerDelay / 86400 : 0;
    bust_->SetSprite(std::string("bust_Buck_") + kMoods[static_cast<int>(state_)]);
    first_->SetText(WorkerText(words + "1"));
    second_->SetText(WorkerText(IsOffer() ? "offer.purchase.message2" : words + "2"));
    counter_->Owner()->Parent()->SetActive(IsOffer());
    counter_->SetText(Format(WorkerText("counter"), "+1",
                             std::to_string(days) + LocalizationService::Get("common.abbreviation.day", "")));
    time_->Owner()->Parent()->SetActive(state_ == OnBoard);
    accept_->Owner()->SetActive(!IsOffer());
    buy_->Owner()->SetActive(IsOffer() && offer_);
    SetText(*accept_, LocalizationService::Get("common.button.ok"));
    if (IsOffer() && offer_)
        SetText(*buy_, offer_->Price.Currency == Currency::Cash ? StoreService::PriceText(offer_->PurchaseKey)
                                                                : CurrencyText::Of(offer_->Price));
    const auto workers = Workers();
    if (state_ != OnBoard || !workers) return;
    ticks_ = workers->Extra->OnTimeChanged.Connect(this, &ExtraWorkerWindow::ShowTime);
    end_ = workers->Extra->OnComplete.Connect(this, &ExtraWorkerWindow::Leave);
    ShowTime();
}
void ExtraWorkerWindow::ShowTime() {
    const auto& extra = *Workers()->Extra;
    time_->SetText(
        DateTimeExtension::GetTimeLeftText(extra.CompleteTime, extra.UseUTC, {.colon = false, .days = true}));
}

void ExtraWorkerWindow::OnClickBuy() {
    if (buying_ || !offer_ || !Workers() || Workers()->Extra->IsStarted) return;
    const Vec2 from = ScreenPoint(*buy_->Owner()->box);
    if (offer_->Price.Currency != Currency::Cash) {
        if (!CurrencyHelper::Spend(offer_->Price)) return;
        Workers()->InitExtra();
        Workers()->FlyExtra(from);
        AnalyticsService::Current()->SendPurchase("screen_worker", "extra_worker", {offer_->Price}, offer_->Products);
        return OnHired();
    }
    buying_ = true;
    StoreService::Current()->Buy(offer_->PurchaseKey, from, {this, [this](bool paid) {
                                                                 buying_ = false;
                                                                 if (paid) OnHired();
                                                             }});
}
void ExtraWorkerWindow::OnHired() {
    hired_ = true;
    Close();
}
// If the player declines, the number of hires in a row is reset: next time, the window shows the first offer again.
void ExtraWorkerWindow::OnClose() {
    ticks_.Stop(), end_.Stop();
    if (const int hires = CurrencyHelper::Balance(kBuyCount); !hired_ && IsOffer() && hires > 0)
        CurrencyHelper::Spend({kBuyCount, hires});
}
}  // namespace
