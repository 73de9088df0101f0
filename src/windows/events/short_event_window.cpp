// Announces a short event, which changes a rule in the player's favour for some time. The event begins when the player
// closes this window. Also announces the end of a season.
#include <cmath>
#include "core/content.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "events/event_manager.h"
#include "events/event_windows.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"
#include "windows/events/event_look.h"
#include "world/sky/fireflies.h"

namespace {
constexpr Color Rgb(int hex) {
    const auto part = [hex](int shift) { return static_cast<float>(hex >> shift & 0xFF) / 255; };
    return {part(16), part(8), part(0)};
}
struct Colors {
    Color header, light;
};
Colors ColorsOf(EventGameType type) {
    switch (type) {
        case EventGameType::ShortenConstructionTime:
            return {Rgb(0xFF3BAA), Rgb(0xFFE700)};
        case EventGameType::UseSoftInsteadOfHardInTimers:
        case EventGameType::SeasonalSpring:
        case EventGameType::SeasonalSummer:
            return {Rgb(0x2BBFC8), Rgb(0x10DAFF)};
        default:
            return {Rgb(0x60FFE2), Rgb(0xFF9F86)};
    }
}

// Value for the event's message: a percentage such as "25", or icons with amounts. Empty if the message needs none.
std::string Advantage(EventGameType type) {
    const auto tables = GameData<EventGameDataManager>();
    if (!tables) return "";
    const auto percent = [](float part) { return std::to_string(std::lrint(part * 100)); };
    switch (type) {
        case EventGameType::IncreaseRefillRate:
            return percent(tables->EnergyIncreaseRefillRateFactor);
        case EventGameType::ShortenConstructionTime:
            return percent(tables->BuildingDelayModifier);
        case EventGameType::ShortenHarvestTime:
            return percent(tables->ShortenHarvestTimeFactor);
        case EventGameType::UseSoftInsteadOfHardInTimers:
            // Non-breaking spaces keep the exchange rate on one line.
            return CurrencyText::Of({Currency::Crystals, 1}) + "\u00A0<sprite name=ui_arrow>\u00A0" +
                   CurrencyText::Of({Currency::Coins, tables->TimersPriceModifier});
        case EventGameType::CatchEnergizedFireflies: {
            const auto fireflies = GameData<FireflyDataManager>();
            const auto* def = fireflies ? fireflies->Get("CatchEnergizedFireflies") : nullptr;
            return def ? CurrencyText::Of(def->Reward) : "";
        }
        default:
            return "";
    }
}

class ShortEventWindow : public Showing<ShortEvent, Popup> {
public:
    static void Describe(Fields<ShortEventWindow>& f) {
        f.Bind("#message", &ShortEventWindow::message_).Bind("panel/content/description", &ShortEventWindow::more_);
        f.Bind("panel/content/anchorHero", &ShortEventWindow::hero_);
        f.Bind("panel/content/gift/anchorIcon", &ShortEventWindow::icon_);
        f.Bind("panel/content/fxDialogLayerAnchorhor", &ShortEventWindow::sparks_);
        f.Bind("panel/content/rays/light", &ShortEventWindow::light_)
            .Bind("panel/content/timer", &ShortEventWindow::timer_);
        f.Bind("panel/content/timer/label", &ShortEventWindow::time_);
        f.Bind("panel/content/headerFrontLeft", &ShortEventWindow::left_);
        f.Bind("panel/content/headerFrontRight", &ShortEventWindow::right_);
    }
    void OnShow() override {
        const auto event = Model().Event;
        if (!event) return Close();
        const std::string key(event->Settings.WindowKey), sparks = "FX" + key + "BackLayer";
        const bool ends = event->Settings.Group == EventGroup::Seasonal;
        const auto text = [](const std::string& which) { return LocalizationService::Get(which); };
        const std::string own = "window.event.short." + key;
        SetTitle(text(ends ? "window.event." + key + ".title" : own + ".title"));
        message_->SetText(ends ? text("window." + key + ".ending")
                               : Format(text(own + ".message"), Advantage(event->EventType)));
        more_->SetText(text(ends ? "window.Seasonal.ending.description" : own + ".description"));
        hero_->Show(key + "HeroIcon");
        icon_->Show(key + "MessageIcon");
        sparks_->Show(ContentService::Current()->IsObjectRegistered(sparks) ? sparks : "");
        const auto [header, light] = ColorsOf(event->EventType);
        for (const auto& half : {left_, right_}) half->SetColor(header);
        light_->SetColor(light);
        timer_->SetActive(!ends);
        ticks_ = event->TimeController->OnTimeChanged.Connect(this, &ShortEventWindow::ShowTime);
        ends_ = EventGamesLogicComponent::Current()->OnStateChanged.Connect(this, [this](EventGame& changed) {
            if (Model().Event == &changed && changed.State() == EventGameState::Finished) Close();
        });
        ShowTime();
    }
    void OnClose() override {
        ticks_.Stop();
        ends_.Stop();
    }
    void OnClosed() override {
        for (const auto& icon : {hero_, icon_, sparks_}) icon->Show("");
        const auto event = std::exchange(Model(), {}).Event;
        if (!event) return;
        event->IsShowed = true;
        if (event->State() == EventGameState::Preview || event->State() == EventGameState::Complete) event->NextState();
    }

private:
    void ShowTime() {
        if (Model().Event) time_->SetText(EventLook::TimeLeft(*Model().Event->TimeController));
    }
    Handle<Label> message_, more_, time_;
    Handle<Icon> hero_, icon_, sparks_;
    Handle<Image> light_, left_, right_;
    Handle<SceneObject> timer_;
    Connection ticks_, ends_;
};
const InTemplates<ShortEventWindow, Popup> registered("ShortEventWindow");
}  // namespace
