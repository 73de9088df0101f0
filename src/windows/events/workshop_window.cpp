// Window of the workshop (events/workshop.h): shows the ingredients and the result of the current order. Pieces that
// the player gets fly into the balloon in the corner. When the event's time is up, the workshop gives back everything
// that it contains.
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_text.h"
#include "economy/exchange.h"
#include "economy/timer_price.h"
#include "engine/scene/moves.h"
#include "events/event_manager.h"
#include "events/event_windows.h"
#include "events/workshop.h"
#include "tutorial/hints/task_hints.h"
#include "ui/burst.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/loose_picture.h"
#include "ui/ui_manager.h"
#include "windows/events/event_look.h"
#include "windows/shop/market_bucket.h"

namespace {
struct Ingredient {
    CurrencyPair Price;
    int AmountPutIn = 0;
    bool IsWanted = false;  // False while the workshop takes no ingredients.
    Later<> OnFind, OnTakeBack;
};

class WorkshopIngredient : public ListItem<Ingredient> {
public:
    static void Describe(Fields<WorkshopIngredient>& f) {
        f.Bind("anchor", &WorkshopIngredient::icon_).Bind("label", &WorkshopIngredient::amount_);
        f.Bind("mark", &WorkshopIngredient::enough_).Bind("btnGreen", &WorkshopIngredient::find_);
        f.Bind("btnYellow", &WorkshopIngredient::back_).Bind("btnLock", &WorkshopIngredient::locked_);
    }
    void OnCreated() override {
        find_->OnClick.Connect(this, [this] { Item().OnFind(); });
        back_->OnClick.Connect(this, [this] { Item().OnTakeBack(); });
    }
    void OnFill() override {
        constexpr float kPale = 0.5F;
        const auto& [price, put_in, wanted, find, take_back] = Item();
        const bool light = price.Currency == Currency::Mana, enough = put_in >= price.Amount;
        icon_->Show(light ? CurrencyText::Icon(price.Currency) : price.Currency);
        icon_->Owner()->box->SetAlpha(wanted ? 1 : kPale);
        amount_->Owner()->SetActive(wanted);
        amount_->SetText(CurrencyText::PartOf(put_in, price.Amount));
        enough_->SetActive(wanted && enough);
        find_->Owner()->SetActive(wanted && !enough);
        back_->Owner()->SetActive(wanted && enough && !light);
        locked_->Owner()->SetActive(!wanted || (enough && light));
        SetText(*find_, LocalizationService::Get("common.button.find"));
        SetText(*back_, LocalizationService::Get("common.button.undo"));
        SetText(*locked_, LocalizationService::Get(light ? "common.button.find" : "common.button.undo"));
    }
    void OnReturned() override { icon_->Show(""); }
    const Box& Place() const { return *icon_->Owner()->box; }

private:
    Handle<Icon> icon_;
    Handle<Label> amount_;
    Handle<SceneObject> enough_;
    Handle<Button> find_, back_, locked_;
};
const InTemplates<WorkshopIngredient> ingredient("WorkshopIngredient");

class WorkshopEventWindow : public Showing<WorkshopOrders, Popup> {
public:
    static void Describe(Fields<WorkshopEventWindow>& f) {
        f.Bind("#message", &WorkshopEventWindow::message_).Bind("panel/bucket", &WorkshopEventWindow::balloon_);
        f.Bind("panel/content/messageTransform", &WorkshopEventWindow::message_box_);
        f.Bind("panel/content/messageIcon", &WorkshopEventWindow::hero_);
        f.Bind("panel/content/rays/light", &WorkshopEventWindow::light_);
        f.Bind("panel/content/eventParticleBody", &WorkshopEventWindow::confetti_);
        f.Bind("panel/content/timerMainLabel", &WorkshopEventWindow::time_);
        f.Bind("panel/content/btnShow", &WorkshopEventWindow::show_);
        f.Bind("#ingredients", &WorkshopEventWindow::ingredients_).Bind("#eventIcon", &WorkshopEventWindow::kettle_);
        f.Bind("#shine", &WorkshopEventWindow::shine_).Bind("#resultIcon", &WorkshopEventWindow::result_);
        f.Bind("#mark", &WorkshopEventWindow::done_).Bind("#secondTimer", &WorkshopEventWindow::brews_);
        f.Bind("#btnComplete", &WorkshopEventWindow::main_).Bind("#btnBuy", &WorkshopEventWindow::hurry_);
        f.Bind("#lockButton", &WorkshopEventWindow::locked_).Bind("#reset", &WorkshopEventWindow::other_);
        f.Bind("#resetLabel", &WorkshopEventWindow::other_text_).Bind("#btnReset", &WorkshopEventWindow::reject_);
        f.Handler("OnClickShow", &WorkshopEventWindow::OnClickShow);
        f.Handler("OnClickMain", &WorkshopEventWindow::OnClickMain);
        f.Handler("OnClickHurry", &WorkshopEventWindow::OnClickHurry);
        f.Handler("OnClickReject", &WorkshopEventWindow::OnClickReject);
    }

    void OnShow() override {
        const auto event = Model().Event;
        const auto workshop = Workshop::Current();
        if (!event || !workshop) return Close();
        event->IsShowed = true;
        ending_ = false;
        front_ = nullptr;
        wanted_.clear();
        balloon_->Empty();
        confetti_->SetActive(false);
        const std::string key(event->Settings.WindowKey);
        SetTitle(EventLook::EventText(key, "title"));
        hero_->Show(key + "MessageIcon");
        kettle_->Show(key + "Icon");
        other_text_->SetText(LocalizationService::Get("window.event.workshop.message.refresh"));
        SetText(*reject_, Format(LocalizationService::Get("window.event.workshop.button.refresh"),
                                 CurrencyText::Of(PriceOfAnother())));
        ticks_ = event->TimeController->OnTimeChanged.Connect(this, &WorkshopEventWindow::ShowTime);
        brewing_ = workshop->Timer()->OnTimeChanged.Connect(this, &WorkshopEventWindow::ShowBrewing);
        changes_ = workshop->OnChanged.Connect(this, &WorkshopEventWindow::Refresh);
        ends_ = EventGamesLogicComponent::Current()->OnStateChanged.Connect(this, [this](EventGame& changed) {
            if (Model().Event == &changed) Refresh();
        });
        ShowTime();
        Refresh();
    }
    void OnRefresh() override {}  // Not needed: the workshop's signals update the window.
    void OnOpened() override { EndIfOver(); }

    void OnClickShow() {
        if (!IsOver()) EventWindows::Explain(*Model().Event);
        Close();
    }
    void OnClickMain() {
        const auto workshop = Workshop::Current();
        if (!workshop || IsOver()) return;
        if (workshop->GetState() == Workshop::State::Complete) {
            const std::string made = workshop->Result();
            if (workshop->Claim()) balloon_->Add(made, *result_->Owner()->box);
            return;
        }
        const auto missing = workshop->Missing();
        if (missing.empty()) {
            Brew([&] { return workshop->Brew(); });
            return;
        }
        const auto price = workshop->PriceOfMissing();
        UIService::Current()->ShowWindow(Exchange{.Products = missing,
                                                  .Price = price,
                                                  .OnBuy = {this,
                                                            [this, price] {
                                                                const auto workshop = Workshop::Current();
                                                                if (workshop && price)
                                                                    Brew([&] { return workshop->BrewFor(*price); });
                                                            }},
                                                  .OnFind = {this, [this, first = missing.front()] { Find(first); }}});
    }
    void OnClickHurry() {
        if (const auto workshop = Workshop::Current(); workshop && !IsOver())
            TimerPrice::FastComplete(*workshop->Timer(), "screen_magic_workshop",
                                     "craft_order_speedup_" + workshop->Result());
    }
    void OnClickReject() {
        const auto workshop = Workshop::Current();
        const auto places = PlacesOfIngredients();
        const auto returned = workshop && !IsOver() ? workshop->Reject(PriceOfAnother()) : std::nullopt;
        if (!returned) return;
        Return(*returned, places);
        // From now on, the button rejects the next order. Ignore a quick second tap, so that the player doesn't pay
        // twice.
        Touch::Changed(*reject_);
    }

    void OnClose() override {
        for (auto* connection : {&ticks_, &brewing_, &changes_, &ends_}) connection->Stop();
        balloon_->FlyOff();
    }
    void OnClosed() override {
        balloon_->Empty();
        for (const auto& icon : {hero_, kettle_, result_}) icon->Show("");
        Model() = {};
        const auto wanted = std::exchange(wanted_, "");
        if (wanted == Currency::Mana) TaskHints::ShowLamplight();
        else if (!wanted.empty()) TaskHints::ShowPiece(PieceType::Parse(wanted), true);
    }

private:
    using Places = OrderedMap<std::string, Vec3>;  // Position of each ingredient's icon, in world units.

    static CurrencyPair PriceOfAnother() {
        const auto constants = GameData<ConstantsDataManager>();
        return {Currency::Crystals, constants ? constants->EventWorkshopUpdatePrice : 0};
    }
    bool IsOver() { return !Model().Event || Model().Event->State() > EventGameState::TargetAccomplished; }

    void ShowTime() {
        if (Model().Event) time_->SetText(EventLook::TimeLeft("window.event.timer", *Model().Event->TimeController));
    }
    void ShowBrewing() {
        const auto workshop = Workshop::Current();
        if (!workshop || workshop->GetState() != Workshop::State::InProgress) return;
        const auto& timer = *workshop->Timer();
        brews_->GetBelow<Label>()->SetText(DateTimeExtension::GetTimeLeftText(timer.CompleteTime));
        const bool free = TimerPrice::IsFree(timer);
        SetText(*hurry_,
                free ? LocalizationService::Get("common.button.free") : CurrencyText::Of(TimerPrice::Get(timer)));
        SetColor(*hurry_, free ? ButtonColor::Green : ButtonColor::Blue);
    }
    void Refresh() {
        using State = Workshop::State;
        const auto workshop = Workshop::Current();
        const bool over = IsOver();
        const auto state = workshop ? workshop->GetState() : State::Waiting;
        const bool brews = state == State::InProgress, done = state == State::Complete;
        // Once visible, the confetti stays until the window closes.
        const bool confetti = over && (done || confetti_->IsOn());

        // Don't use Model().Event here, it may be null: the last order can be finished after the event is gone.
        const std::string key(EventSettings::Of(EventGameType::MagicWorkshop).WindowKey);
        message_->SetText(EventLook::EventText(key, over ? "message.finish" : "message"));
        SetText(*show_, LocalizationService::Get(over ? "window.event.button.finish" : "common.button.show"));
        light_->SetActive(!over);
        hero_->Owner()->SetActive(!confetti);
        time_->Owner()->SetActive(!over);
        confetti_->SetActive(confetti);
        if (!message_at_) message_at_ = {message_box_->At(), message_box_->Size()};
        message_box_->SetAt(confetti ? Vec2{-130, message_at_->first.y} : message_at_->first);
        message_box_->SetSize(confetti ? Vec2{860, message_at_->second.y} : message_at_->second);

        const auto caption = LocalizationService::Get(done ? "common.button.claim" : "common.button.craft");
        for (const auto& button : {main_, locked_}) SetText(*button, caption);
        ShowButton(over ? nullptr : brews ? hurry_ : main_);
        locked_->Owner()->SetActive(over);
        other_->SetActive(!over && state == State::Waiting);
        brews_->SetActive(brews);
        shine_->SetActive(done);
        done_->SetActive(done);
        ShowBrewing();
        if (!workshop || !workshop->Order()) return;  // If there is no order, the last one stays visible.
        result_->Show(workshop->Result());
        std::vector<Ingredient> all;
        for (const auto& price : workshop->Order()->CreatePrices)
            all.push_back({price,
                           workshop->AmountPutIn(price),
                           !over && state == State::Waiting,
                           {this, [this, price] { Find(price); }},
                           {this, [this, price] { TakeBack(price); }}});
        ingredients_->Fill<WorkshopIngredient>(all);
        EndIfOver();
    }

    // Shows `main_` or `hurry_`. Null: hides both.
    void ShowButton(Handle<Button> button) {
        const auto before = std::exchange(front_, button);
        if (before == button && button) return;
        if (before && button && IsOpen()) return SwapButtons(*button, *before);
        for (const auto& one : {main_, hurry_}) {
            Tween::Kill(one->Owner());
            one->Owner()->SetScale({1, 1, 1});
            one->Owner()->SetActive(one == button);
        }
    }

    void Find(const CurrencyPair& price) {
        wanted_ = price.Currency;
        Close();
    }
    void TakeBack(const CurrencyPair& price) {
        const auto workshop = Workshop::Current();
        const auto places = PlacesOfIngredients();
        if (const int count = workshop ? workshop->TakeBack(price) : 0) Return({{price.Currency, count}}, places);
    }
    Places PlacesOfIngredients() const {
        Places places;
        for (int i = 0; i < ingredients_->Size(); ++i) {
            const auto one = ingredients_->At<WorkshopIngredient>(i);
            places[one->Item().Price.Currency] = one->Place().InWorld({0.5F, 0.5F});
        }
        return places;
    }
    void Return(const std::vector<CurrencyPair>& pieces, const Places& from) {
        for (const auto& [piece, count] : pieces) {
            const auto place = from.find(piece);
            const auto at = place == from.end() ? result_->Owner()->box->InWorld({0.5F, 0.5F}) : place->second;
            for (int i = 0; i < count; ++i) balloon_->Add(piece, at);
        }
    }

    // Calls `begin`. If that returns true, the ingredients jump into the kettle, the last one first.
    template <class Begin>
    void Brew(Begin begin) {
        constexpr double kApart = 0.1, kJump = 1;
        const auto places = PlacesOfIngredients();
        if (!begin()) return;
        double at = 0;
        for (auto place = places.rbegin(); place != places.rend(); ++place, at += kApart) {
            auto* piece = AddPicture(*balloon_->Owner(), CurrencyText::Icon(place->first), {120, 112}, place->second);
            Tween(this)
                .Wait(at)
                .Append(
                    WorldJumpTo(piece, kettle_->Owner()->box->InWorld({0.5F, 0.5F}), 1.5, 1, kJump).Ease(Ease::InSine))
                .Insert(at + kJump / 2, ScaleTo(piece, 0.4, kJump / 2))
                .OnEnd([this, piece = Handle(piece)] {
                    if (piece) piece->Destroy();
                    Burst(*kettle_->Owner(), "IngredientFlyUIParticle");
                });
        }
    }

    void EndIfOver() {
        const auto workshop = Workshop::Current();
        if (!IsOpen() || !IsOver() || !workshop) return;
        const auto places = PlacesOfIngredients();
        Return(workshop->Empty(), places);
        const bool brews = workshop->GetState() == Workshop::State::InProgress;
        // If no order is in progress any more, the offer to finish it is outdated.
        if (!brews) UIService::Current()->CloseWindow(EventAlmost::kWindow);
        if (std::exchange(ending_, true)) return;
        if (!brews) return End();
        const auto price = TimerPrice::Get(*workshop->Timer());
        UIService::Current()->ShowWindow(
            EventAlmost{.Price = price,
                        .Rewards = {{workshop->Result(), 1}},
                        .OnBuy = {workshop.Get(), [workshop, price] { workshop->FinishFor(price); }},
                        .OnClosed = {this, &WorkshopEventWindow::End},
                        .IsNear = false,
                        .ComesLater = true});
    }
    void End() {
        // If the game has closed all windows, as for a reload, the player gets the offer again later.
        if (!IsOpen()) return;
        const auto event = Model().Event;
        if (event && event->State() == EventGameState::Complete) event->Finish();
    }

    Handle<Label> message_, time_, other_text_;
    Handle<Box> message_box_;
    Handle<Icon> hero_, kettle_, result_;
    Handle<SceneObject> light_, confetti_, shine_, done_, brews_, other_;
    Handle<Button> show_, main_, hurry_, locked_, reject_;
    Handle<Button> front_;  // The visible one of `main_` and `hurry_`. Null if both are hidden.
    Handle<List> ingredients_;
    Handle<MarketBucket> balloon_;
    // Position and size of `message_box_` without confetti. Refresh() moves the box while confetti is visible.
    std::optional<std::pair<Vec2, Vec2>> message_at_;
    Connection ticks_, brewing_, changes_, ends_;
    std::string wanted_;  // Piece or currency to find when the window has closed.
    // True once EndIfOver() has made its offer or ended the event. Both happen only once.
    bool ending_ = false;
};
const InTemplates<WorkshopEventWindow, Popup> registered("WorkshopEventWindow");
}  // namespace
