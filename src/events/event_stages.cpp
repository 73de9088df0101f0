#include "events/event_stages.h"
#include <ranges>
#include "core/analytics.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "events/event_manager.h"
#include "events/event_save.h"
#include "events/event_windows.h"
#include "events/islands.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
void Report(std::string_view location, int stage, const std::vector<CurrencyPair>& spent,
            const std::vector<CurrencyPair>& got) {
    AnalyticsService::Current()->SendPurchase(location, "stage" + std::to_string(stage), spent, got);
}

// `away`: the player isn't on the main island. Then pieces wait until the player is back.
void Give(const std::vector<CurrencyPair>& rewards, bool away) {
    for (const auto& reward : rewards) {
        if (away && !Currency::GetCurrencyDef(reward.Currency)) Saved<EventGameSaveComponent>()->AddReward(reward);
        else CurrencyHelper::Grant({reward});
    }
}

void Celebrate(const EventGame& event, const CurrencyPair& reward) {
    const InstantReward window{
        LocalizationService::Get("window.event.step.reward.title"),
        Format(LocalizationService::Get("window.event.step.reward.header"), event.Step(), event.Steps.size()), reward,
        CurrencyHelper::Grant({reward})};
    DefaultSafeQueueBuilder::BuildAndRun(Always{[window] { UIService::Current()->ShowWindow(window); }});
}

// Spends tokens on the next stage. Returns true if another stage may follow at once.
bool BuyStage(EventGame& event) {
    if (event.Settings.TokenName.empty() || event.State() < EventGameState::InProgress ||
        event.State() >= EventGameState::Finished || event.IsCompleteStep() ||
        CurrencyHelper::Balance(event.Settings.TokenName) < event.Price())
        return false;
    // The last stage costs nothing, so that the token panel stays full.
    const CurrencyPair price{event.Settings.TokenName, event.IsLastStep() ? 0 : event.Price()};
    const auto reward = event.Steps[static_cast<std::size_t>(event.Step())].StepRewards;
    if (!PurseService::Current()->MakeDeal({std::string(event.Settings.StepName), 1, {price}})) return false;
    Celebrate(event, reward);
    Report("screen_event_stage", event.Step(), {}, {reward});
    AnalyticsService::Current()->SendEventStageClaim(event.AnalyticKey(), event.Step());
    if (event.IsCompleteStep()) {
        if (event.State() == EventGameState::InProgress) event.NextState();
        return false;
    }
    const auto lead_on = [&event, first = event.Step() == 1] {
        if (first) EventWindows::Open(event);
        else EventWindows::PointAtPanel(event, 3);
    };
    DefaultSafeQueueBuilder::BuildAndRun("EventStepArrow", SafeQueuePriority::DEFAULT, true, {&event, lead_on});
    return true;
}
}  // namespace

// BuyStage() changes the purse, whose listeners call BuyAll() again. `is_buying_` stops these nested calls, so that one
// stage is finished before the next.
void EventStages::BuyAll(EventGame& event) {
    if (std::exchange(is_buying_, true)) return;
    while (BuyStage(event)) {}
    is_buying_ = false;
}

void EventStages::OnRegisterEntity(ECSEntity&) {
    const auto events = EventGamesLogicComponent::Current();
    events->OnStart.Connect(this, BuyAll);
    PurseService::Current()->OnShownChanged.Connect(this, [](std::string_view currency) {
        if (currency != Currency::Token && currency != Currency::EventToken) return;
        for (const auto& event : EventGamesLogicComponent::Current()->EventGames())
            if (event && event->Settings.TokenName == currency) BuyAll(*event);
    });
    // Tokens that were still flying when the game was closed may be enough for a stage.
    for (const auto& event : events->EventGames()) BuyAll(*event);
}

bool EventStages::IsAnyGiftWaiting(const EventGame& event) {
    const auto bought = event.Steps | std::views::take(event.Step());
    return std::ranges::any_of(bought, [](auto& stage) { return !stage.IsNormalIgnoredOrClaimed(); });
}
static std::vector<EventStages::Gift> Take(EventGame& event, bool away) {
    std::vector<EventStages::Gift> gifts;
    for (int i = 0; i < std::min(event.Step(), static_cast<int>(event.Steps.size())); ++i) {
        auto& stage = event.Steps[static_cast<std::size_t>(i)];
        if (stage.IsNormalIgnoredOrClaimed()) continue;
        stage.IsNormalClaimed = true;
        gifts.push_back({i, stage.NormalRewards()});
        Give(gifts.back().Rewards, away);
        Report("screen_event", i + 1, {}, gifts.back().Rewards);
    }
    MarkUnsaved();
    return gifts;
}
std::vector<EventStages::Gift> EventStages::TakeGifts(EventGame& event) {
    return Take(event, event.Settings.IsIsland() && event.Settings.IsHere());
}
void EventStages::SendGifts(EventGame& event) {
    BuyAll(event);
    if (!Take(event, true).empty()) Islands::GrantWaitingPieces();
}

bool EventStages::OfferMissed(EventGame& event) {
    BuyAll(event);
    if (event.State() == EventGameState::Buy || event.IsCompleteStep() || event.Steps.empty()) return false;
    const auto& stage = event.Steps[static_cast<std::size_t>(event.Step())];
    const int tokens = CurrencyHelper::Balance(event.Settings.TokenName);
    if (stage.IsNormalIgnored() || (event.Step() == 0 && tokens == 0)) return false;
    const auto buy = [&event, price = stage.NormalRewardsPrice, rewards = stage.NormalRewards()] {
        const std::string token(event.Settings.TokenName);
        const CurrencyPair all_tokens{token, CurrencyHelper::Balance(token)};
        if (event.State() != EventGameState::Complete ||
            !CurrencyHelper::Purchase(event.Settings.StepName, 1, {price, all_tokens}))
            return;
        Report("screen_event_offer", event.Step(), {price}, rewards);
        event.ForceSetState(EventGameState::Buy);
    };
    const bool is_near = 3 * tokens >= 2 * event.Price();
    UIService::Current()->ShowWindow(EventAlmost{.Price = stage.NormalRewardsPrice,
                                                 .Rewards = stage.NormalRewards(),
                                                 .OnBuy = {&event, buy},
                                                 .IsNear = is_near});
    return true;
}
