// Windows with the stages of an event: EventWindow for rushes, EventSecondWindow for islands. A progress line grows
// with the player's tokens. A tap on a waiting gift collects all waiting gifts.
//
// Once the event's time is up, closing the window also collects all waiting gifts and ends the event. The first attempt
// to close it may open an offer instead, see EventStages::OfferMissed().
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "engine/scene/animator.h"
#include "engine/scene/moves.h"
#include "engine/ui/graphic.h"
#include "events/event_manager.h"
#include "events/event_stages.h"
#include "events/event_windows.h"
#include "fields/travel.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/hint_arrows.h"
#include "ui/ui_manager.h"
#include "windows/events/event_look.h"
#include "windows/events/event_stage.h"
#include "windows/events/token_panel.h"

namespace {
class StagesWindow : public Popup {
public:
    static void Describe(Fields<StagesWindow>& f) {
        f.Field("span", &StagesWindow::span_).Field("bought", &StagesWindow::bought_);
        f.Bind("#message", &StagesWindow::message_).Bind("panel/content/messageTransform", &StagesWindow::message_box_);
        f.Bind("panel/content/messageIcon", &StagesWindow::hero_)
            .Bind("panel/content/rays/light", &StagesWindow::light_);
        f.Bind("panel/content/eventParticleBody", &StagesWindow::confetti_);
        f.Bind("panel/content/timerLabel", &StagesWindow::time_).Bind("panel/content/tokens", &StagesWindow::tokens_);
        f.Bind("panel/content/inset", &StagesWindow::rows_).Bind("panel/content/inset/track", &StagesWindow::track_);
        f.Bind("panel/content/inset/track/content", &StagesWindow::stages_);
        f.Bind("panel/content/inset/track/content/line/lineFake", &StagesWindow::line_);
        f.Bind("panel/content/inset/btnPremium/face/vipLabel", &StagesWindow::ticket_);
        f.Bind("panel/content/btnShow", &StagesWindow::button_);
        f.Handler("OnClickShow", &StagesWindow::OnClickShow).Handler("OnClickTicket", &StagesWindow::OnClickTicket);
    }

    void OnShow() override {
        const auto event = Event();
        if (!event) return Close();
        offered_ = travels_ = false;
        event->IsShowed = true;
        const auto key = event->Settings.WindowKey;
        SetTitle(EventLook::EventText(key, "title"));
        ticket_->SetText(EventLook::EventText(key, "vip") + " <sprite name=buttonInfo>");
        hero_->Show(std::string(key) + "MessageIcon");
        tokens_->Show(*event);
        std::vector<ShownStage> stages;
        for (int i = 0; i < static_cast<int>(event->Steps.size()); ++i)
            stages.push_back({event, i, {this, &StagesWindow::OnClickGift}});
        stages_->Fill<EventStage>(stages);
        const bool has_ticket =
            std::ranges::any_of(event->Steps, [](auto& s) { return !s.SourcePremiumRewards.empty(); });
        rows_->Play(has_ticket ? "TwoRows" : "OneRow");
        ticks_ = event->TimeController->OnTimeChanged.Connect(this, &StagesWindow::ShowTime);
        changes_ = EventGamesLogicComponent::Current()->OnStateChanged.Connect(this, [this](EventGame& changed) {
            if (&changed == Event().Get()) ShowState();
        });
        touches_ = Touch::OnDown.Connect(this, [this] {
            points_ = false;
            Hints().ClearArrows();
        });
        purse_ = PurseService::Current()->OnShownChanged.Connect(this, [this](std::string_view currency) {
            const auto event = Event();
            if (event && (currency == event->Settings.TokenName || currency == event->Settings.StepName)) ShowState();
        });
        ShowState();
        ShowLine(static_cast<float>(event->ShowedProgress), false);
        stages_->Owner()->box->LayOutNow();
        // Scrolls to the last waiting gift, or else to the next stage. If no stage is reached yet, starts at the end,
        // see OnOpened().
        const float last = std::max(1.0F, static_cast<float>(stages.size()) - 1);
        const auto shown = static_cast<float>(WaitingGift().value_or(event->Step()));
        track_->SetPosition({event->Step() > 0 ? std::min(1.0F, shown / last) : 1, track_->Position().y});
    }
    void OnRefresh() override {}  // Not needed: the event's signals update the window.
    void OnOpened() override {
        const auto event = Event();
        if (!event) return;
        if (event->Step() > 0) return Grow();
        // If no stage is reached yet, show the player all gifts, scrolling from the last to the first.
        Tween::Kill(track_);
        track_->by_hand = false;
        Tween(this)
            .Tagged(track_)
            .Append(::Count(1.F, 0.F, 1.5, [this](float at) { track_->SetPosition({at, track_->Position().y}); })
                        .Ease(Ease::InOutBack))
            .Call([this] { Grow(); })
            .OnEnd([this] { track_->by_hand = true; });
    }

    void OnClickShow() {
        const auto event = Event();
        if (!event) return;
        if (IsOver()) return End();
        if (event->Settings.IsHere()) EventWindows::Explain(*event);
        else travels_ = true;
        Close();
    }
    void OnClickTicket() { UIService::Current()->ShowWindow("EventSubscriptionWindow"); }
    void OnClickGift() {
        if (IsOver()) return End();
        if (Take()) Close();
    }
    void OnBack() override { IsOver() ? End() : Close(); }

    void OnClose() override {
        for (auto* connection : {&ticks_, &changes_, &touches_, &purse_}) connection->Stop();
        Tween::Kill(track_);
        Tween::Kill(line_);
    }
    void OnClosed() override {
        hero_->Show("");
        const auto event = Event();
        const bool travels = std::exchange(travels_, false);
        if (!event) return;
        if (const auto travel = TravelService::Current(); travels && travel)
            travel->To(std::string(event->Settings.FieldName));
        else TokenPanel::InviteTo(*event);
    }

protected:
    virtual Handle<EventGame> Event() { return nullptr; }
    Button& MainButton() const { return *button_; }
    bool IsOver() {
        const auto event = Event();
        return event && (event->State() == EventGameState::Complete || event->State() == EventGameState::Buy);
    }
    virtual void ShowState() {
        const auto event = Event();
        const bool over = event->State() > EventGameState::TargetAccomplished;
        const bool confetti = over && EventStages::IsAnyGiftWaiting(*event);
        message_->SetText(over && !confetti
                              ? LocalizationService::Get("window.event.message.nothingLeft")
                              : EventLook::EventText(event->Settings.WindowKey, over ? "message.finish" : "message"));
        SetText(*button_, over ? LocalizationService::Get("window.event.button.finish")
                               : LocalizationService::Get(event->Settings.IsHere() ? "common.button.show"
                                                                                   : "common.button.play"));
        hero_->Owner()->SetActive(!confetti);
        time_->Owner()->SetActive(!over);
        light_->SetActive(!over);
        confetti_->SetActive(confetti);
        if (!message_at_) message_at_ = {message_box_->At(), message_box_->Size()};
        message_box_->SetAt(confetti ? Vec2{-100, message_at_->first.y} : message_at_->first);
        message_box_->SetSize(confetti ? Vec2{860, message_at_->second.y} : message_at_->second);
        ShowTime();
        if (IsOpen()) Grow();
    }

private:
    void ShowTime() {
        if (const auto event = Event())
            time_->SetText(EventLook::TimeLeft("window.event.timer", *event->TimeController));
    }

    // ---- progress line

    // Length of the progress line: `span_` for each reached stage. The tokens for the next stage add less than `span_`,
    // so that the line doesn't touch the stage too early.
    int Progress() {
        const auto event = Event();
        const int step = event->Step(), all = static_cast<int>(event->Steps.size());
        const auto tokens = static_cast<float>(CurrencyHelper::Balance(event->Settings.TokenName));
        const float part = std::min(1.F, tokens / static_cast<float>(std::max(1, event->Price())));
        return std::min(static_cast<int>(part * static_cast<float>(span_ - bought_)) + step * span_, all * span_);
    }
    void Grow() {
        const auto event = Event();
        if (!event) return;
        constexpr double kStage = 0.35;  // Seconds per stage.
        const int to = Progress(), from = std::min(shown_, to);
        event->ShowedProgress = to;
        points_ = true;
        Tween::Kill(line_);
        Tween(this)
            .Tagged(line_)
            .Append(::Count(static_cast<float>(from), static_cast<float>(to), kStage * (to - from) / span_,
                            [this](float at) { ShowLine(at, true); }))
            .Wait(0.3)
            .Call([this] { PointAtGift(); });
    }
    void ShowLine(float progress, bool animated) {
        constexpr float kLeast = 36;
        const auto event = Event();
        if (!event) return;
        shown_ = static_cast<int>(progress);
        line_->SetSize({std::max(kLeast, progress), line_->Size().y});
        for (int i = 0; i < std::min(stages_->Size(), event->Step()); ++i)
            if (progress >= static_cast<float>((i + 1) * span_)) stages_->At<EventStage>(i)->Reach(animated);
    }
    void PointAtGift() {
        if (const auto stage = points_ ? WaitingGift() : std::nullopt)
            Hints().ShowArrow(*stages_->At<EventStage>(*stage)->GiftBox()->Owner(), 2.5F);
    }

    // ---- gifts

    // Index of the last stage whose gift can be collected. Empty if there is none.
    std::optional<int> WaitingGift() {
        const auto event = Event();
        for (int i = std::min(event->Step(), static_cast<int>(event->Steps.size())) - 1; i >= 0; --i)
            if (!event->Steps[static_cast<std::size_t>(i)].IsNormalIgnoredOrClaimed()) return i;
        return {};
    }
    bool Take() {
        const auto event = Event();
        const bool away = event->Settings.IsIsland() && event->Settings.IsHere();
        const auto gifts = EventStages::TakeGifts(*event);
        AirShipReward ship;
        for (const auto& gift : gifts) {
            const auto stage = stages_->At<EventStage>(gift.Stage);
            stage->Reach(false);
            stage->ShowGift();
            for (const auto& reward : gift.Rewards) ship.Add(reward, ScreenPoint(*stage->GiftBox()));
        }
        if (gifts.empty()) return false;
        if (!away) {
            UIService::Current()->ShowWindow(std::move(ship));
        } else if (auto* flights = dynamic_cast<Flights*>(FlightsService::Current().Get())) {
            for (const auto& reward : ship.Rewards)
                flights->FlyPicture(CurrencyText::Icon(reward.Id), *reward.Screen, Currency::Back);
        }
        return true;
    }
    void End() {
        if (!std::exchange(offered_, true) && EventStages::OfferMissed(*Event())) return;
        Take();
        // Close() must come before Finish(). Otherwise the window shows the event's new state, and the confetti
        // disappears while the window is still visible.
        Close();
        Event()->Finish();
    }

    // `span_`: length of a stage on the progress line. `bought_`: length of the stage's last part, which is filled when
    // the stage is reached.
    int span_ = 135, bought_ = 35;
    Handle<Label> message_, time_, ticket_;
    Handle<Box> message_box_, line_;
    Handle<Icon> hero_;
    Handle<SceneObject> light_, confetti_;
    Handle<TokenPanel> tokens_;
    // Shows one row of gifts, or two if any stage has a gift for the golden ticket.
    Handle<Animator> rows_;
    Handle<ScrollView> track_;
    Handle<List> stages_;
    Handle<Button> button_;
    // Position and size of `message_box_` without confetti. ShowState() moves the box while confetti is visible.
    std::optional<std::pair<Vec2, Vec2>> message_at_;
    Connection ticks_, changes_, touches_, purse_;
    int shown_ = 0;  // Current length of the progress line.
    // True if an arrow should point at the waiting gift. After a touch, the player needs no arrow.
    bool points_ = false;
    // True once End() has offered the next stage for sale. The offer comes only once.
    bool offered_ = false;
    bool travels_ = false;
};
const InTemplates<StagesWindow, Popup> stages("StagesWindow");

class EventWindow : public Showing<RushStages, StagesWindow> {
public:
    static void Describe(Fields<EventWindow>&) {}

protected:
    Handle<EventGame> Event() override { return Model().Event; }
};
const InTemplates<EventWindow, StagesWindow> rush("EventWindow");

// Window of an event that has its own island. The main button takes the player to the island, or explains the event if
// they are there already.
class EventSecondWindow : public Showing<IslandStages, StagesWindow> {
public:
    static void Describe(Fields<EventSecondWindow>& f) {
        f.Bind("panel/content/progressLabel", &EventSecondWindow::progress_label_);
        f.Bind("panel/content/shine", &EventSecondWindow::shine_);
        f.Bind("panel/frame/venzelTopLeft", &EventSecondWindow::upper_);
        f.Bind("panel/frame/venzelBottomRight", &EventSecondWindow::lower_);
    }
    void OnOpened() override {
        StagesWindow::OnOpened();
        const auto event = Event();
        if (!event || event->Settings.IsHere() || IsOver()) return;
        auto* button = MainButton().Owner();
        Tween::Kill(button);
        Tween hop(this);
        hop.Tagged(button).Wait(0.8);
        for (const auto& [wide, high, seconds] : {std::tuple{0.9F, 1.2F, 0.2},
                                                  {1.1F, 0.9F, 0.09},
                                                  {1.F, 1.F, 0.3},
                                                  {0.9F, 1.1F, 0.1},
                                                  {1.1F, 0.9F, 0.08},
                                                  {1.F, 1.F, 0.5}})
            hop.Append(ScaleTo(button, {wide, high, 1}, seconds));
    }
    void OnClose() override {
        StagesWindow::OnClose();
        Tween::Kill(MainButton().Owner());
        MainButton().Owner()->SetScale({1, 1, 1});
    }

protected:
    Handle<EventGame> Event() override { return Model().Event; }
    void ShowState() override {
        StagesWindow::ShowState();
        const auto event = Event();
        const auto tokens = event->Settings.TokenName;
        progress_label_->SetText(Format(EventLook::EventText(event->Settings.WindowKey, "reward"),
                                        "  <sprite name=" + CurrencyText::Icon(tokens) + "> " +
                                            std::to_string(CurrencyHelper::Balance(tokens)) + "/" +
                                            std::to_string(event->Price())));
        shine_->SetActive(!event->Settings.IsHere());
        for (const auto& ornament : {upper_, lower_})
            ornament->SetSprite(event->EventType == EventGameType::UnicornIsland ? "venzelUnicornIsland"
                                                                                 : "venzelFluffyIsland");
    }

private:
    Handle<Label> progress_label_;
    Handle<SceneObject> shine_;
    Handle<Image> upper_, lower_;
};
const InTemplates<EventSecondWindow, StagesWindow> island("EventSecondWindow");
}  // namespace
