// Energy for coins, for a film, and a few times a day for nothing.
#include <algorithm>
#include "board/first_board.h"
#include "board/whole_save.h"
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

struct Sale {  // as reports tell of it
    std::string_view place, reason;
    CurrencyPair price;
    std::vector<CurrencyPair> goods;
    void Report() const { AnalyticsService::Current()->SendPurchase(place, reason, {price}, goods); }
};

// In her first lesson, at home, the player gets one pack for nothing, and nothing else is to be had. A lucky card is
// free, a few times a day.
class EnergyCard : public ShopCard {
public:
    static void Describe(Fields<EnergyCard>&) {}
    void OnFill() override {
        lesson_ = IsBeforeLesson() && !Item().Extras.empty();
        ShopCard::OnFill();
        there_ = Market() && Market()->IsFreeEnergyThere();
        Tick();
        if (IsFilm() && Now() == State::OnSale) AnalyticsService::Current()->SendAd(AdPlace::EnergyShopHere());
        if (Now() != State::Locked && !lesson_ && (IsFree() || IsFilm()))
            ShowSticker(LocalizationService::Get("window.shop.energy.item.ad"), true);
        Tween::Kill(buy_);
        buy_->Where()->SetScale({1, 1, 1});
        if (IsFilm() && Now() == State::OnSale) Hop();
    }
    void Tick() {  // of a lucky card: how long it is there, or when it comes
        const auto market = Market();
        if (!IsFree() || !market) return;
        const bool there = market->IsFreeEnergyThere();
        if (std::exchange(there_, there) != there) Refresh();
        green_->SetActive(there);
        const auto left = [](const TimerComponent& timer) {
            return DateTimeExtension::GetTimeLeftText(timer.CompleteTime, timer.UseUTC, {.icon = true});
        };
        amount_->SetText(LocalizationService::Get(Item().Name));
        name_->SetText(
            !there ? left(*market->ResetEnergyTimer)
            : market->FirstFreeEnergyClaimed()
                ? Format(LocalizationService::Get("window.shop.energy.disappear"), left(*market->ClaimEnergyTimer))
                : LocalizationService::Get("window.shop.energy.first"));
    }
    using ShopCard::Refresh;
    bool IsTaught() const {  // it is what her lesson is about
        return lesson_ || (IsFree() && TutorialProgressService::IsUnderWay(Lesson::Lottery));
    }
    SceneObject& Place() const { return *buy_->Where(); }

protected:
    State Now() const override {
        if (!lesson_ && IsBeforeLesson()) return State::Locked;
        if (IsFilm() && AdsService::IsLocked()) return State::Locked;
        if (IsFilm() && !AdsService::IsAvailable(AdPlace::EnergyShopHere())) return State::NotSold;
        const auto market = IsFree() ? Market() : nullptr;
        return market && !market->IsFreeEnergyThere() ? State::Gone : ShopCard::Now();
    }
    CurrencyPair Price() const override {
        const auto& price = Item().Price;
        return {price.Currency, lesson_ ? 0 : price.Currency == Currency::Coins ? price.Amount * Step() : price.Amount};
    }
    std::string ButtonText() const override {
        if (IsFilm()) return "<sprite name=icon_AD> " + LocalizationService::Get("common.button.ad");
        const bool dearer = !lesson_ && !IsFree() && Item().Price.Currency == Currency::Coins && Step() > 1;
        return ShopCard::ButtonText() + (dearer ? "*" : "");
    }
    std::string ClosedText(State state) const override {
        if (const auto constants = GameData<ConstantsDataManager>(); IsFilm() && AdsService::IsLocked() && constants)
            return Format(LocalizationService::Get("window.market.item.locked.message", "{0}"),
                          std::to_string(constants->StartLevelAD));
        return IsFilm() && state == State::NotSold ? LocalizationService::Get("window.shop.energy.item.noFilm")
                                                   : ShopCard::ClosedText(state);
    }
    void OnClick() override {
        if (IsFilm()) return WatchFilm();
        if (!IsFree()) return ShopCard::OnClick();
        UIService::Current()->ShowWindow(EnergyLottery{{this, [this] {
                                                            ThisSale().Report();
                                                            if (const auto market = Market()) market->FreeEnergyClaim();
                                                            Tick();
                                                        }}});
    }
    void OnBought() override {
        ThisSale().Report();
        HasSold();
        SendIsland();
    }

private:
    void Hop() {
        const auto to = [this](float x, float y, double seconds) { return ScaleTo(buy_->Where(), {x, y, 1}, seconds); };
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
    static void SendIsland() {  // what she had for money or time isn't lost with the device
        if (!ProfileCloudService::Current()) return;
        WholeSave::Finish();
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload);
    }
    void HasSold() {
        ShopCard::OnBought();
        gone_ = gone_ || lesson_;
        if (const auto energy = Energy()) energy->IncrementPrice(Item());
        Refresh();
        Touch::Changed(*buy_);  // she sees what came before she pays for more
    }
    // She has what it pays, though the shop may be closed by then.
    void WatchFilm() {
        busy_ = true;
        const auto place = AdPlace::EnergyShopHere();
        AdsService::Current()->Play(
            place, Always{[card = Handle(this), sale = ThisSale(), place, from = ScreenPoint(*buy_->Where()->box)] {
                CurrencyHelper::PlaySoundOnPurchase(sale.goods);
                CurrencyHelper::Grant(sale.goods)->Fly(from);
                AnalyticsService::Current()->SendAdSeen(place);
                sale.Report();
                if (card) card->HasSold();
                SendIsland();
            }},
            {this, [this] {
                 busy_ = false;
                 Refresh();
             }});
    }
    Sale ThisSale() const {
        return {Item().Uid == Currency::Energy ? "shop_energy" : "shop_eventenergy", Reason(), Price(), Goods()};
    }
    // Reports know the packs at home by their place in the table, and all others as the second.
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
    bool IsFree() const { return !Item().Delays.empty(); }
    bool IsFilm() const { return Item().Price.Currency == Currency::AD; }
    bool IsBeforeLesson() const {
        return Item().Uid == Currency::Energy && !TutorialProgressService::IsCompeted(Lesson::Energy);
    }
    bool lesson_ = false, there_ = false;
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
    void Update() override {  // dearer after each few packs, for a while
        if (std::exchange(step_, Step()) == step_) return;
        WriteRemark();
        for (int i = 0; i < cards_->Size(); ++i) cards_->At<EnergyCard>(i)->Refresh();
    }

private:
    void Tick() {
        WriteRemark();
        for (int i = 0; i < cards_->Size(); ++i) cards_->At<EnergyCard>(i)->Tick();
    }
    void WriteRemark() {  // below the cards, where the window grows for it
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
