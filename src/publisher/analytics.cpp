#include "publisher/analytics.h"
#include <algorithm>
#include "board/piece_type.h"
#include "core/currency.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "engine/system/time.h"
#include "fields/fogs_data_manager.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "publisher/player_facts.h"
#include "publisher/reporting.h"
#include "publisher/start_steps.h"

using KVOSDK::kvoGameReporting;

namespace {
constexpr std::size_t kLongestName = 31, kLongestDetails = 2999;  // In UTF-16 units.

// Only changes A to Z: names in reports must not depend on the device's language.
std::string Lower(std::string text) {
    std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; });
    return text;
}
std::string FogName(std::string_view uid) { return "Fog " + std::to_string(FogsDataManager::ConvertFogIdToInt(uid)); }

Json Amounts(const std::vector<CurrencyPair>& list) {
    constexpr std::string_view kSoft[]{Currency::Coins, Currency::Mana, Currency::Energy, Currency::EventEnergy,
                                       Currency::MistMana};
    Json premium, soft, booster;
    const auto add = [](Json& group, const std::string& name, int amount) {
        Json& sum = group[name];
        sum = (sum.is_null() ? 0 : sum.get<std::int64_t>()) + amount;
    };
    for (const auto& [currency, amount] : list) {
        if (amount <= 0) continue;
        const int piece = PieceType::Parse(currency);
        if (currency == Currency::Crystals) add(premium, "hc_gems", amount);
        else if (Holds(kSoft, currency)) add(soft, currency, amount);
        else if (piece == PieceType::Boost_CR || piece == PieceType::Boost_WR) add(booster, currency, amount);
    }
    Json all;
    for (const auto& [name, group] : {std::pair("premium", premium), {"soft", soft}, {"booster", booster}})
        if (!group.is_null()) all[name] = group;
    return all;
}
}  // namespace

void AnalyticsInitComponent::Execute() {
    AnalyticsService::SetManager(New<TarnwickAnalyticsManager>());
    Complete();
}

void TarnwickAnalyticsManager::Event(Report report, const Json& more, bool all_facts) const {
    if (!IsEnabled) return;
    for (std::string* text : {&report.Kind, &report.Name, &report.Type, &report.Action})
        *text = Lower(std::move(*text));
    if (report.Name.empty()) return;
    for (const std::string* text : {&report.Name, &report.Type, &report.Action})
        if (ToUtf16(*text).size() > kLongestName) return;
    KVOSDK::Text details;
    // If the game isn't loaded yet, the report is sent without details.
    try {
        Json all = more.is_null() ? Json::object() : more;
        if (!report.Type.empty()) all["type"] = report.Type;
        if (!report.Action.empty()) all["action"] = report.Action;
        all_facts ? PlayerFacts::AddTo(all) : PlayerFacts::AddFew(all);
        details = JsonText::Write(all);
    } catch (const std::exception&) {}
    if (details && ToUtf16(*details).size() > kLongestDetails) return;
    try {
        kvoGameReporting::logCustomEventSerialized(report.Name, 0, 0, report.Kind, {}, {}, details);
    } catch (const NativeError&) {}
}

void TarnwickAnalyticsManager::SendPurchase(std::string_view location, std::string_view reason,
                                            const std::vector<CurrencyPair>& spent,
                                            const std::vector<CurrencyPair>& collected) {
    const bool for_money = Holds(spent, Currency::Cash, &CurrencyPair::Currency);
    const bool costs = std::ranges::any_of(spent, [](const auto& pair) { return pair.Amount > 0; });
    const bool is_free = reason == "gift" || (location == "shop_energy" && !costs);
    Json deal{{"location", location}, {"reason", reason}, {"isiap", for_money ? 1 : 0}, {"isfree", is_free ? 1 : 0}};
    for (const auto& [name, list] : {std::pair("spend", &spent), {"collect", &collected}})
        if (Json amounts = Amounts(*list); !amounts.is_null()) deal[name] = std::move(amounts);
    if (deal.contains("spend") || deal.contains("collect")) Event({"economy", "economy"}, {{"transaction", deal}});
    if (location == "skip_build")
        if (const auto sites = FakesCounter::Current()) sites->OnSpeedUpUsed(reason);
}
void TarnwickAnalyticsManager::SendWindowOpened(std::string_view window) {
    constexpr std::pair<std::string_view, const char*> kWindows[]{{"CodexWindow", "codex"},
                                                                  {"MarketWindow", "market"},
                                                                  {"OrdersWindow", "orders"},
                                                                  {"DailyQuestWindow", "daily_objectives"}};
    for (const auto& [known, name] : kWindows)
        if (window == known) Event({"activity", name, "window", "open"}, {});
}
void TarnwickAnalyticsManager::SendQuestListScroll() { Event({"activity", "quest_list", "", "scroll"}, {}); }
void TarnwickAnalyticsManager::SendQuest(std::string_view quest, bool done) {
    Event({"progress", std::string(quest), "quest", done ? "end" : "start"}, {});
}
void TarnwickAnalyticsManager::SendLevelReached(int level) {
    Json more;
    if (level == 7) more["ua_reason"] = 5;
    if (level > 7 && level < 15) more["ua_reason"] = level + 3;
    Event({"progress", std::to_string(level), "level"}, more);
    GorrinEvents::Send("level_up");
}
void TarnwickAnalyticsManager::SendFog(std::string_view uid, bool cleared) {
    Event({"progress", FogName(uid), "fog", cleared ? "clear" : "unlock"}, {});
}
void TarnwickAnalyticsManager::SendMistCleared(std::string_view uid) {
    std::string name(uid);
    std::ranges::replace(name, ' ', '_');
    Event({"progress", std::move(name), "mist", "clear"}, {});
}
void TarnwickAnalyticsManager::SendFound(std::string_view piece, bool islander) {
    Event({"progress", std::string(piece), islander ? "character" : "piece", "unlock"}, {});
}
void TarnwickAnalyticsManager::SendFirefly(std::string_view kind, bool appears) {
    Event({"activity", "pixie", std::string(kind), appears ? "create" : "collect"}, {});
}
void TarnwickAnalyticsManager::SendAd(std::string_view place) {
    Event({"ad", std::string(place), "rewardedvideo", "appear"}, {});
}
void TarnwickAnalyticsManager::SendAdSeen(std::string_view place) {
    Event({"ad", std::string(place), "rewardedvideo", "rewarded"}, {});
    try {
        kvoGameReporting::logRewardedVideoSeenWithProviderVideoLocation("ironsource", std::string(place));
    } catch (const NativeError&) {}
}
void TarnwickAnalyticsManager::SendFireflyAd(const std::vector<CurrencyPair>& gifts, int picked) {
    Json choice;
    for (int i = 0; const auto& [currency, amount] : gifts) {
        choice["option" + std::to_string(i + 1)] = {
            {"name", currency}, {"value", amount}, {"chosen", i == picked ? 1 : 0}};
        ++i;
    }
    Event({"ad", "flying_reward", "rewardedvideo", picked < 0 ? "canceling" : "rewarded"}, {{"choice", choice}});
}
void TarnwickAnalyticsManager::SendRemoverUse(std::string_view piece) {
    Event({"activity", std::string(piece), "shovel", "use"}, {});
}
void TarnwickAnalyticsManager::SendNoSpace() {
    constexpr std::int64_t kPause = 30;  // Seconds; further reports in this time are dropped.
    const auto now = DeviceClock::Unix();
    if (std::abs(now - last_no_space_report_) <= kPause) return;
    last_no_space_report_ = now;
    // A full island of an event isn't reported, but begins the pause, too.
    if (ProfileService::Current()->CurrentProfile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME)
        Event({"activity", "nospace", "", "show"}, {});
}
void TarnwickAnalyticsManager::SendUseRedWorkerEvent(const HelperUse& use) {
    Event({"activity", "redgnome", "", use.Depleted ? "depleted" : "used"},
          {{"data",
            {{"dragged", use.Dragged},
             {"piece", use.Piece},
             {"default_time_to_build", use.Duration},
             {"time_left_to_finish_building", use.Left}}}});
}
void TarnwickAnalyticsManager::SendDailyRewardClaim(int day) {
    Event({"activity", "day" + std::to_string(day), "dailyreward"}, {});
}
void TarnwickAnalyticsManager::SendEventStageClaim(std::string_view event, int stage) {
    Event({"activity", "stage" + std::to_string(stage), std::string(event)}, {});
}
void TarnwickAnalyticsManager::SendTutorialStartStepEvent(std::string_view step) {
    Event({"ftue", std::string(step), "ftue", "start"}, {{"ctr", {{"seconds", 0}}}}, false);
}
void TarnwickAnalyticsManager::SendTutorialEndStepEvent(std::string_view step, int seconds) {
    Event({"ftue", std::string(step), "ftue", "end"}, {{"ctr", {{"seconds", seconds}}}}, false);
}
void TarnwickAnalyticsManager::SendSessionEnd() {
    const auto sites = FakesCounter::Current();
    const Json stats = sites ? sites->GetDataForEndSession() : Json();
    if (stats.is_null()) return;
    Event({"board", "fakebuildings", "", "session_end"}, {{"stats", stats}});
    sites->StartSession();
}
