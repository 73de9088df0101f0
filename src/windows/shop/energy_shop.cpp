// The energy shop: sells energy for coins or a video ad. A few times a day, the player may turn over a free lottery
// card.
#include <algorithm>
#include "board/first_board.h"
#include "board/pending_changes.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/ads.h"
#include "economy/constants_data_manager.h"
#include "economy/energy.h"
#include "engine/scene/moves.h"
#include "profile/profile_service.h"
#include "trade/flights.h"
#include "trade/lottery.h"
#include "trade/market_logic.h"
#include "ui/hint_arrows.h"
#include "ui/ui_manager.h"
#include "windows/shop/shop_card.h"

namespace {
Handle<EnergyComponent> Energy() { return BoardPart<EnergyComponent>(); }
int Step() {
    const auto energy = Energy();
    return energy ? energy->PurchaseStep() : 1;
}

Handle<MarketLogicComponent> Market() { return BoardPart<MarketLogicComponent>(); }

// A purchase, as reported to analytics.
struct Sale {
    std::string_view place, reason;
    CurrencyPair price;
    std::vector<CurrencyPair> goods;
    void Report() const { AnalyticsService::Current()->SendPurchase(place, reason, {price}, goods); }
};

// A pack of energy, a video ad or the lottery card. Before the player has completed the energy lesson, the shop of the
// main island gives them one pack for free, and all other cards are locked.
class EnergyCard : public ShopCard {
public:
    static void Describe(Fields<EnergyCard>&) {}
    void OnFill() override {
        lesson_ = IsBeforeLesson() && !Item().Extras.empty();
        ShopCard::OnFill();
        available_ = Market() && Market()->IsFreeEnergyThere();
        Tick();
        if (IsVideoAd() && Now() == State::OnSale) AnalyticsService::Current()->SendAd(AdPlace::EnergyShopHere());
        if (Now() != State::Locked && !lesson_ && (IsLotteryCard() || IsVideoAd()))
            ShowSticker(LocalizationService::Get("window.shop.energy.item.ad"), true);
        Tween::Kill(buy_);
        buy_->Owner()->SetScale({1, 1, 1});
        if (IsVideoAd() && Now() == State::OnSale) Hop();
    }
    // Only for the lottery card: shows how long it is available, or when the next one comes.
    void Tick() {
        const auto market = Market();
        if (!IsLotteryCard() || !market) return;
        const bool available = market->IsFreeEnergyThere();
        if (std::exchange(available_, available) != available) Refresh();
        green_->SetActive(available);
        const auto left = [](const TimerComponent& timer) {
            return DateTimeExtension::GetTimeLeftText(timer.CompleteTime, timer.UseUTC, {.icon = true});
        };
        amount_->SetText(LocalizationService::Get(Item().Name));
        name_->SetText(
            !available ? left(*market->ResetEnergyTimer)
            : market->FirstFreeEnergyClaimed()
                ? Format(LocalizationService::Get("window.shop.energy.disappear"), left(*market->ClaimEnergyTimer))
                : LocalizationService::Get("window.shop.energy.first"));
    }
    using ShopCard::Refresh;
    // True if the current lesson is about this card. An arrow then points at the card's button.
    bool IsTaught() const {
        return lesson_ || (IsLotteryCard() && TutorialProgressService::IsUnderWay(Lesson::Lottery));
    }
    SceneObject& Place() const { return *buy_->Owner(); }

protected:
    State Now() const override {
        if (!lesson_ && IsBeforeLesson()) return State::Locked;
        if (IsVideoAd() && AdsService::IsLocked()) return State::Locked;
        if (IsVideoAd() && !AdsService::IsAvailable(AdPlace::EnergyShopHere())) return State::NotSold;
        const auto market = IsLotteryCard() ? Market() : nullptr;
        return market && !market->IsFreeEnergyThere() ? State::Gone : ShopCard::Now();
    }
    CurrencyPair Price() const override {
        const auto& price = Item().Price;
        return {price.Currency, lesson_ ? 0 : price.Currency == Currency::Coins ? price.Amount * Step() : price.Amount};
    }
    std::string ButtonText() const override {
        if (IsVideoAd()) return "<sprite name=icon_AD> " + LocalizationService::Get("common.button.ad");
        const bool dearer = !lesson_ && !IsLotteryCard() && Item().Price.Currency == Currency::Coins && Step() > 1;
        return ShopCard::ButtonText() + (dearer ? "*" : "");
    }
    std::string ClosedText(State state) const override {
        if (const auto constants = GameData<ConstantsDataManager>(); IsVideoAd() && AdsService::IsLocked() && constants)
            return Format(LocalizationService::Get("window.market.item.locked.message", "{0}"),
                          std::to_string(constants->StartLevelAD));
        return IsVideoAd() && state == State::NotSold ? LocalizationService::Get("window.shop.energy.item.noFilm")
                                                      : ShopCard::ClosedText(state);
    }
    void OnClick() override {
        if (IsVideoAd()) return WatchVideoAd();
        if (!IsLotteryCard()) return ShopCard::OnClick();
        UIService::Current()->ShowWindow(EnergyLottery{{this, [this] {
                                                            ThisSale().Report();
                                                            if (const auto market = Market()) market->FreeEnergyClaim();
                                                            Tick();
                                                        }}});
    }
    void OnBought() override {
        ThisSale().Report();
        FinishSale();
        UploadSave();
    }

private:
    void Hop() {
        const auto to = [this](float x, float y, double seconds) { return ScaleTo(buy_->Owner(), {x, y, 1}, seconds); };
        Tween(this)
            .Tagged(buy_)
            .Wait(1.3)
            .Append(to(0.9F, 1.2F, 0.2))
            .Append(to(1.1F, 0.9F, 0.09))
            .Append(to(1, 1, 0.3).Ease(Ease::InSine))
            .Append(to(0.9F, 1.1F, 0.1))
            .Append(to(1.1F, 0.9F, 0.08))
            .Append(to(1, 1, 0.5).Ease(Ease::OutSine));
    }
    // Uploads the save at once, so that purchases aren't lost with the device.
    static void UploadSave() {
        if (!ProfileCloudService::Current()) return;
        PendingChanges::Finish();
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload);
    }
    void FinishSale() {
        ShopCard::OnBought();
        gone_ = gone_ || lesson_;
        if (const auto energy = Energy()) energy->IncrementPrice(Item());
        Refresh();
        // The price may be higher now: a quick second tap must not pay it.
        Touch::Changed(*buy_);
    }
    // The player gets the energy even if the shop has been closed during the ad.
    void WatchVideoAd() {
        busy_ = true;
        const auto place = AdPlace::EnergyShopHere();
        AdsService::Current()->Play(
            place, Always{[card = Handle(this), sale = ThisSale(), place, from = ScreenPoint(*buy_->Owner()->box)] {
                CurrencyHelper::PlaySoundOnPurchase(sale.goods);
                CurrencyHelper::Grant(sale.goods)->Fly(from);
                AnalyticsService::Current()->SendAdSeen(place);
                sale.Report();
                if (card) card->FinishSale();
                UploadSave();
            }},
            {this, [this] {
                 busy_ = false;
                 Refresh();
             }});
    }
    Sale ThisSale() const {
        return {Item().Uid == Currency::Energy ? "shop_energy" : "shop_eventenergy", Reason(), Price(), Goods()};
    }
    // For analytics. Packs of the main island are named after their place in the table; all others count as
    // "energy_adaptive".
    std::string_view Reason() const {
        constexpr std::string_view kReasons[] = {"energy_bonus", "energy_adaptive", "energy_full", "energy_ad"};
        const auto catalogue = GameData<ShopDataManager>();
        if (Item().Uid == Currency::Energy && !lesson_ && catalogue) {
            const auto all = catalogue->Products(Item().Uid);
            const auto place = std::ranges::find(all, Item().Name, &ShopDef::Name) - all.begin();
            if (place < std::ssize(kReasons)) return kReasons[place];
        }
        return kReasons[1];
    }
    bool IsLotteryCard() const { return !Item().Delays.empty(); }
    bool IsVideoAd() const { return Item().Price.Currency == Currency::AD; }
    bool IsBeforeLesson() const {
        return Item().Uid == Currency::Energy && !TutorialProgressService::IsCompeted(Lesson::Energy);
    }
    bool lesson_ = false, available_ = false;
};
const InTemplates<EnergyCard, ShopCard> energy_card("EnergyCard");

class EnergyShopWindow : public Popup {
public:
    static void Describe(Fields<EnergyShopWindow>& f) {
        f.Bind("panel", &EnergyShopWindow::panel_).Bind("panel/content/message", &EnergyShopWindow::message_);
        f.Bind("panel/content/inset/list/content", &EnergyShopWindow::cards_);
        f.Bind("panel/content/remark", &EnergyShopWindow::remark_);
    }
    void OnShow() override {
        SetTitle(LocalizationService::Get("window.shop.energy.title"));
        message_->SetText(LocalizationService::Get("window.shop.energy.message"));
        const auto energy = Energy();
        auto products = energy ? energy->Products() : std::vector<ShopDef>();
        const bool told = TutorialProgressService::IsUnderWay(Lesson::Lottery) ||
                          TutorialProgressService::IsCompeted(Lesson::Lottery);
        if (!told || !UIService::Current()->Exists(EnergyLottery::kWindow) || !Market())
            std::erase_if(products, [](const ShopDef& def) { return !def.Delays.empty(); });
        if (!AdsService::Current())
            std::erase_if(products, [](const ShopDef& def) { return def.Price.Currency == Currency::AD; });
        cards_->Fill<EnergyCard>(products);
        cards_->Scroll()->SetPosition({0, 1});
        if (energy) ticks_ = energy->Cooldown->OnTimeChanged.Connect(this, &EnergyShopWindow::Tick);
        WriteRemark();
    }
    void OnOpened() override {
        for (int i = 0; i < cards_->Size(); ++i)
            if (const auto card = cards_->At<EnergyCard>(i); card->IsTaught()) Hints().ShowArrow(card->Place(), 2.5F);
    }
    void OnClose() override { ticks_.Stop(); }
    // Updates the cards when prices have changed: they rise after several purchases, and are reset after a day.
    void Update() override {
        if (std::exchange(step_, Step()) == step_) return;
        WriteRemark();
        for (int i = 0; i < cards_->Size(); ++i) cards_->At<EnergyCard>(i)->Refresh();
    }

private:
    void Tick() {
        WriteRemark();
        for (int i = 0; i < cards_->Size(); ++i) cards_->At<EnergyCard>(i)->Tick();
    }
    // Explains higher prices below the cards. The window grows to make room for the text.
    void WriteRemark() {
        constexpr float kHeight = 796, kRemark = 72;
        const bool dearer = Step() > 1;
        panel_->SetSize({panel_->Size().x, kHeight + (dearer ? kRemark : 0)});
        remark_->SetText(!dearer ? ""
                                 : Format(LocalizationService::Get("window.shop.energy.remark"),
                                          DateTimeExtension::GetTimeLeftText(Energy()->Cooldown->CompleteTime, false)));
    }
    Handle<Box> panel_;
    Handle<Label> message_, remark_;
    Handle<List> cards_;
    Connection ticks_;
    int step_ = 1;
};
const InTemplates<EnergyShopWindow, Popup> registered("EnergyShopWindow");
}  // namespace
