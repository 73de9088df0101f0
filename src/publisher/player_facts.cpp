#include "publisher/player_facts.h"
#include <algorithm>
#include <cmath>
#include <set>
#include "board/building_of.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "economy/energy.h"
#include "engine/base/json.h"
#include "engine/system/plain_text.h"
#include "events/event_manager.h"
#include "fields/field_def.h"
#include "fields/fogs_data_manager.h"
#include "pieces/event_settings.h"
#include "pieces/match_definition.h"
#include "profile/ab_tests.h"
#include "profile/base_information.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"

namespace {
int Balance(std::string_view currency) { return CurrencyHelper::Balance(currency); }
Handle<UserProfile> Profile() { return ProfileService::Current()->CurrentProfile(); }

double LevelProgress(const LevelsDataManager& levels) {
    if (levels.Price() <= 0) return 0;
    const double part = static_cast<double>(Balance(Currency::Experience)) / levels.Price();
    return std::nearbyint(part * 100) / 100;  // Two decimals; halves are rounded to even.
}
Json UserStats() {
    const auto info = Profile()->BaseInformation();
    const auto since = DateTime::OfUnix(info->CreationTimestamp).Split();
    const auto two = [](int number) { return std::to_string(100 + number % 100).substr(1); };
    const auto fog = GameData<FogsDataManager>()->LastOpenFog();
    const auto quests = GameData<QuestsDataManager>();
    Json stats{{"profile_creation_date", two(since.month) + '-' + two(since.day) + '-' + two(since.year)},
               {"last_fog", std::to_string(FogsDataManager::ConvertFogIdToInt(fog ? fog->Uid : ""))},
               {"level", Balance(Currency::Level)},
               {"level_progress", LevelProgress(*GameData<LevelsDataManager>())},
               {"energy_cap", Balance(Currency::EnergyLimit)},
               {"workers", Balance(Currency::WorkerLimit)},
               {"workers_available", Balance(Currency::Worker)},
               {"orders_count", Balance(Currency::Order)},
               {"daily_obj_count", quests ? quests->DailyQuestCompletedCount : 0},
               {"effectiveness", ReadDouble(FloatText(info->MatchesCounter->Effectiveness)).value_or(0)},
               {"play_time", info->PlaytimeCalculation.PlayTime() * 60}};  // PlayTime() is in minutes.
    if (const auto sites = FakesCounter::Current())
        if (auto there = sites->GetDataForUserStats(); !there.is_null()) stats["board"] = std::move(there);
    return stats;
}
Json Balances() {
    return {{"soft",
             {{"coins", Balance(Currency::Coins)},
              {"energy", Balance(Currency::Energy)},
              {"mana", Balance(Currency::ManaFake)}}},
            {"premium", {{"hc_gems", Balance(Currency::Crystals)}}}};
}
Json Flags() {
    const auto info = Profile()->BaseInformation();
    const auto fogs = GameData<FogsDataManager>();
    const auto energy = BoardPart<EnergyComponent>();
    const auto may_open = [](const auto& entry) { return entry.second->IsActive; };
    Json flags{{"payer", info->IsPayer ? 1 : 0},
               {"eoc", fogs->LastOpenFog() && std::ranges::none_of(fogs->VisibleFogPositions(), may_open) ? 1 : 0},
               {"cheating", info->IsCheatMode ? 1 : 0},
               {"inf_energy", energy && energy->Infinity && energy->Infinity->IsStarted}};
    if (const auto events = EventGamesLogicComponent::Current())
        for (const auto& event : events->EventGames())
            if (!event->IsEnd()) flags["active_events"].push_back(event->Settings.ReportedAs);
    return flags;
}
Json Story() {
    const auto quests = GameData<QuestsDataManager>();
    return {{"completed_count", quests->FinishedQuests().size()},
            {"active_count", quests->ActiveQuestsOf<StoryQuestEntity>().size()}};
}
Json AbTests() {
    Json groups = Json::object();
    for (const auto& test : GameData<AbTestDataManager>()->Tests())
        if (!test.UserGroup.empty()) groups[test.TestName] = test.UserGroup;
    return groups;
}

// The name of a chain in reports: "PR_A" for PR_A3. On event islands, the first digit belongs to the name: "E2_A" for
// E2_A3. Chests and parcels only lose their digits.
std::string ChainName(const PieceTypeDef& type) {
    constexpr auto digit = [](char c) { return c >= '0' && c <= '9'; };
    std::string name = type.Abbreviations.empty() ? "" : type.Abbreviations.front();
    if (type.Is(PieceTypeFilter::Chest) || type.Is(PieceTypeFilter::Holder)) {
        std::erase_if(name, digit);
        return name;
    }
    const bool of_island = type.Analytics == PieceTypeAnalytics::Island && name.size() > 1 && digit(name[1]);
    const auto end = std::find_if(name.begin() + (of_island ? 2 : 0), name.end(), digit);
    return {name.begin(), end};
}
// Returns for each chain how many of its piece types the player has had on this island ("num"), and how many piece
// types the chain has ("denom").
Json Closeness() {
    const auto field = Profile()->Field()->GetComponent<FieldDefComponent>();
    const auto chains = GameData<MatchDefinitionComponent>();
    const auto mode = Profile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME ? PieceTypeAnalytics::Main
                                                                                      : PieceTypeAnalytics::Island;
    Json all = Json::object();
    for (const int id : field->GetAllPieceBuilt()) {
        const auto& type = PieceType::GetDefById(id);
        const int flags = static_cast<int>(type.Analytics) & static_cast<int>(mode);
        if (type.Is(PieceTypeFilter::Fake) || flags == 0) continue;
        // A wonder belongs to the chain that it is made from.
        const int first = chains->GetFirst(id);
        Json& chain = all[ChainName(PieceType::GetDefById(first))];
        if (chain.is_null()) chain = {{"num", 0}, {"denom", chains->GetChain(first).size()}};
        chain["num"] = chain["num"].get<int>() + 1;
    }
    return all;
}
Json BoardSpace() {
    const auto board = FirstBoard();
    if (!board) return Json::object();
    const auto empty = board->BoardLogic()->EmptyCellsFinder()->EmptyCount();
    std::size_t taken = 0;
    for (const auto& [type, cells] : board->BoardLogic()->PositionsCache()->Cache())
        if (type != PieceType::Fog) taken += cells.size();
    return {{"num", empty}, {"denom", empty + taken}};
}
Json Location() {
    const auto* event = EventSettings::OfField(Profile()->PlayedFieldName());
    return {{"world",
             {{"name", event ? event->ReportedAs : "kingdom"},
              {"class", "main"},
              {"type", "main"},
              {"closeness", Closeness()},
              {"boardspace", BoardSpace()}}}};
}

// Returns the types of building sites for ordinary buildings, not for wonders.
const std::vector<int>& Sites() {
    using enum PieceTypeFilter;
    static const auto sites = PieceType::GetIdsByFilter(Fake | Workplace | Normal, Multicellular);
    return sites;
}
}  // namespace

void PlayerFacts::AddTo(Json& details) {
    details["userstats"] = UserStats();
    details["balances"] = Balances();
    details["flags"] = Flags();
    details["story"] = Story();
    AddFew(details);
    details["location"] = Location();
}
void PlayerFacts::AddFew(Json& details) {
    details["standard"] = {{"server", 0}, {"env", "prod"}, {"tv", 1}};
    details["abtest"] = AbTests();
}

Handle<FakesCounter> FakesCounter::Current() { return BoardPart<FakesCounter>(); }
void FakesCounter::OnRegisterEntity(ECSEntity& board_logic) {
    board_ = dynamic_cast<BoardLogicComponent*>(&board_logic);
    const auto is_site = [](int type) { return std::ranges::binary_search(Sites(), type); };
    auto& events = board_->Board()->Events();
    events.On<PieceAdded>().Connect(this, [this, is_site](const PieceAdded& event) {
        if (is_site(event.PieceType)) ++counts_[event.PieceType].placed;
    });
    events.On<BuildingFinished>().Connect(this, [this, is_site](const BuildingFinished& event) {
        if (is_site(event.PieceType - 1)) ++counts_[event.PieceType - 1].finished;
    });
}
void FakesCounter::OnSpeedUpUsed(std::string_view piece) {
    const auto site = std::ranges::find(Sites(), piece, PieceType::ReportedAs);
    if (site != Sites().end()) ++counts_[*site].sped_up;
}
int FakesCounter::OnBoard(int site) const { return board_->PositionsCache()->GetCountByType(site); }
Json FakesCounter::GetDataForUserStats() const {
    Json all;
    for (const int site : Sites())
        if (const int there = OnBoard(site)) all["fakebuildings"][PieceType::ReportedAs(site)] = there;
    return all;
}
Json FakesCounter::GetDataForEndSession() const {
    Json all;
    for (const auto& [site, counts] : counts_)
        all["fakebuildings"][PieceType::ReportedAs(site)] =
            std::to_string(OnBoard(site)) + ',' + std::to_string(counts.placed) + ',' +
            std::to_string(counts.finished) + ',' + std::to_string(counts.sped_up);
    return all;
}
