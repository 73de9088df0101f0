// The button with which the player leaves an event island. A mark shows that something is waiting on the main island.
#include "core/currency.h"
#include "core/localization.h"
#include "economy/energy.h"
#include "engine/scene/moves.h"
#include "engine/ui/label.h"
#include "events/event_manager.h"
#include "events/event_save.h"
#include "fields/travel.h"
#include "live/promo_codes.h"
#include "profile/field_names.h"
#include "trade/flights.h"
#include "trade/market.h"
#include "ui/burst.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "ui/warning_mark.h"

namespace {
class HomeButton : public Behaviour {
public:
    static void Describe(Fields<HomeButton>& f) {
        f.Bind("face/label", &HomeButton::label_).Bind("face/star/levelLabel", &HomeButton::level_);
        f.Bind("face/exclamationMark", &HomeButton::mark_).Bind("face/rewardMark", &HomeButton::gift_);
        f.Bind("particleAnchor", &HomeButton::sparks_);
    }
    void OnCreated() override {
        Owner()->Get<Button>()->OnClick.Connect(this, [] {
            if (!UIService::Current()->IsAnyOpen()) Leave();
        });
        Owner()->Get<FlightTarget>()->OnLanded.Connect(this, [this] {
            if (Tween::Runs(sparks_)) return;  // If several icons land together, show only one effect.
            Burst(*sparks_, "EventBackButtonUIParticle");
            Tween(this).Tagged(sparks_).Wait(2);
        });
    }
    void OnEnabled() override {
        label_->SetText(LocalizationService::Get("window.main.mainGame"));
        level_->SetText(std::to_string(CurrencyHelper::Balance(Currency::Level)));
        Tween::Kill(this);
        Tween(this).Call([this] { Refresh(); }).Wait(1).Loop();
        promo_code_validated_ = DeepLinkPromoCodeHandler::OnValidationComplete.Connect(this, [this] { Refresh(); });
    }
    void OnDisabled() override {
        Tween::Kill(this);
        promo_code_validated_.Stop();
    }

private:
    // If the event is over, asks for confirmation first: the player can't come back to its island.
    static void Leave() {
        const auto events = EventGamesLogicComponent::Current();
        const auto event =
            events ? events->Active(EventGroup::Long, EventGamesLogicComponent::On::ThisIsland) : nullptr;
        if (!event || !event->LastChance->IsStarted) return TravelService::GoHome();
        const std::string key = "window.event." + std::string(event->Settings.WindowKey);
        Message{.Title = LocalizationService::Get(key + ".title"),
                .Text = LocalizationService::Get(key + ".exit.message"),
                .OnAccept = {event.Get(),
                             [event] {
                                 event->StopLastChance();
                                 TravelService::GoHome();
                             }}}
            .Show();
    }
    // True if a present for a promo code is waiting.
    static bool IsPresentWaiting() {
        const auto links = DeepLinkService::Current();
        return links && std::ranges::any_of(links->PendingLinks(), [](auto& link) {
                   return link->HasFlag(DeepLinkPromoCodeHandler::FLAG_VALID);
               });
    }
    // True if the market on the main island has something free. Ignores offers of events: while an event runs on the
    // main island, the mark is visible anyway.
    static bool IsParcelWaiting() {
        const auto market = GameData<MarketDataManager>();
        return market && std::ranges::any_of(market->Items(), [](auto& item) {
                   const auto* def = item->Offer();
                   return def && item->State() == MarketItemState::Free && def->GameType == MarketGameType::Main &&
                          def->EventGameType < 0;
               });
    }
    void Refresh() {
        const auto events = EventGamesLogicComponent::Current();
        const auto save = Saved<EventGameSaveComponent>();
        const bool gift = (save && save->EventGameReward) || IsPresentWaiting();
        gift_->SetActive(gift);
        mark_->Show(!gift && (EnergyComponent::IsFullByNow(Currency::Energy) || IsParcelWaiting() ||
                              (events && events->IsAnyActiveOn(GameFieldNames::MAIN_FIELD_NAME))));
    }
    Handle<Label> label_, level_;
    Handle<WarningMark> mark_;
    Handle<SceneObject> gift_, sparks_;
    Connection promo_code_validated_;
};
const InTemplates<HomeButton> registered("HomeButton");
}  // namespace
