// On islands of events: the way home, with a mark when something waits for the player there.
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
        Where()->Get<Button>()->OnClick.Connect(this, [] {
            if (!UIService::Current()->IsAnyOpen()) Leave();
        });
        Where()->Get<FlightTarget>()->OnLanded.Connect(this, [this] {
            if (Tween::Runs(sparks_)) return;  // once for all that come together
            Burst(*sparks_, "EventBackButtonUIParticle");
            Tween(this).Tagged(sparks_).Wait(2);
        });
    }
    void OnEnabled() override {
        label_->SetText(LocalizationService::Get("window.main.mainGame"));
        level_->SetText(std::to_string(CurrencyHelper::Balance(Currency::Level)));
        Tween::Kill(this);
        Tween(this).Call([this] { Refresh(); }).Wait(1).Loop();
        present_ = DeepLinkPromoCodeHandler::OnValidationComplete.Connect(this, [this] { Refresh(); });
    }
    void OnDisabled() override {
        Tween::Kill(this);
        present_.Stop();
    }

private:
    // An island that is about to drift off can't be reached again.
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
    static bool IsPresentWaiting() {  // for a promo code
        const auto links = DeepLinkService::Current();
        return links && std::ranges::any_of(links->PendingLinks(), [](auto& link) {
                   return link->HasFlag(DeepLinkPromoCodeHandler::FLAG_VALID);
               });
    }
    static bool IsParcelWaiting() {  // those of a season come with its event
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
    Connection present_;  // for a promo code
};
const InTemplates<HomeButton> registered("HomeButton");
}  // namespace
