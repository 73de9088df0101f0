#include "events/event_definitions.h"
#include "board/piece_ids.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "engine/system/plain_text.h"
#include "events/event_manager.h"
#include "pieces/match_definition.h"
#include "progress/characters.h"

namespace {
struct RewardDef {
    std::string Uid;
    CurrencyPair CreateReward;
    void Describe(Members& m) { m("Uid", Uid)("CreateReward", CreateReward); }
};
struct ConstantDef {
    std::string Key, Value;
    void Describe(Members& m) { m("Key", Key)("Value", Value); }
};

template <class Record>
std::vector<Record> Read(const std::string& table) {
    const HybridConfigDataMapper file("configs/" + table + ".data");
    // A missing file is no error: some events have no stages, or no rewards for pieces.
    if (!file.IsDataExists()) return {};
    auto records = file.LoadData<std::vector<Record>>();
    if (records) return *std::move(records);
    LogBook::Error(records.error());
    return {};
}

std::vector<CurrencyPair> OfSeason(std::vector<CurrencyPair> rewards) {
    for (auto& reward : rewards) reward.Currency = EventGameDataManager::ReplaceUid(reward.Currency);
    return rewards;
}
}  // namespace

void EventGameStepDef::Describe(Members& m) {
    m("Prices", Prices)("StepRewards", StepRewards);
    m("SourceNormalRewards", SourceNormalRewards)("NormalRewardsPrice", NormalRewardsPrice);
    m("SourcePremiumRewards", SourcePremiumRewards);
}
std::vector<CurrencyPair> EventGameStepDef::NormalRewards() const { return OfSeason(SourceNormalRewards); }
std::vector<CurrencyPair> EventGameStepDef::PremiumRewards() const { return OfSeason(SourcePremiumRewards); }

int WorkshopOrder::Lamplight() const {
    const auto price = std::ranges::find(CreatePrices, Currency::Mana, &CurrencyPair::Currency);
    return price == CreatePrices.end() ? 0 : price->Amount;
}

void EventGameDataManager::Reload() {
    steps_.clear();
    rewards_.clear();
    for (int type = 0; const auto event = EventNumbered(type); ++type) {
        const std::string table = "event" + std::string(kEnumNames<EventGameType>[static_cast<std::size_t>(type)]);
        steps_[type] = Read<EventGameStepDef>(table);
        if (event == EventGameType::MagicWorkshop) {
            orders_ = Read<WorkshopOrder>(table + "Rewards");
            for (std::size_t i = 0; i < orders_.size(); ++i) orders_[i].Index = static_cast<int>(i);
            continue;
        }
        auto& rewards = rewards_[type];
        for (auto& [uid, reward] : Read<RewardDef>(table + "Rewards"))
            if (!rewards.emplace(PieceType::Parse(uid), reward).second)
                LogBook::Error(table + "Rewards: " + uid + " is listed twice");
    }
    const std::pair<std::string_view, float*> factors[]{
        {"EnergyIncreaseRefillRateFactor", &EnergyIncreaseRefillRateFactor},
        {"BuildingDelayModifier", &BuildingDelayModifier},
        {"ShortenHarvestTimeFactor", &ShortenHarvestTimeFactor}};
    for (auto& [key, value] : Read<ConstantDef>("eventsShort")) {
        for (auto& [name, factor] : factors)
            if (key == name) *factor = ReadFloat(value).value_or(*factor);
        if (key == "TimersPriceModifier") TimersPriceModifier = ReadInt(value).value_or(TimersPriceModifier);
    }
}

const std::vector<EventGameStepDef>& EventGameDataManager::Steps(EventGameType type) const {
    return steps_.at(static_cast<int>(type));
}
const CurrencyPair* EventGameDataManager::RewardOf(EventGameType type, int piece) const {
    const auto table = rewards_.find(static_cast<int>(type));
    if (table == rewards_.end()) return nullptr;
    const auto reward = table->second.find(piece);
    return reward == table->second.end() ? nullptr : &reward->second;
}
std::vector<int> EventGameDataManager::RewardedPieces(EventGameType type) const {
    std::vector<int> pieces;
    if (const auto table = rewards_.find(static_cast<int>(type)); table != rewards_.end())
        for (auto& [piece, reward] : table->second) pieces.push_back(piece);
    return pieces;
}

std::string EventGameDataManager::ReplaceUid(const std::string& piece) {
    const auto events = EventGamesLogicComponent::Current();
    const auto season = events ? events->Active(EventGroup::Seasonal) : nullptr;
    // If a season ends while the player is on another island, its state stays InProgress until they are back.
    const bool is_running = season && season->State() == EventGameState::InProgress &&
                            season->EndTime > DateTimeExtension::GetCurrentTime();
    const auto chains = GameData<MatchDefinitionComponent>();
    const int type = PieceType::Parse(piece);
    if (type == PieceType::CH_NPC && CharactersDataManager::PortraitCasketType() != type)
        return ReplaceUid(PieceType::Parse(CharactersDataManager::PortraitCasketType()));
    if (!is_running || !chains || type == PieceType::None || chains->GetFirst(type) != PieceType::CH1_TR) return piece;
    const auto chests = chains->GetChain(season->Settings.Chests);
    const auto level = static_cast<std::size_t>(chains->GetIndexInChain(type)) - 1;
    return level < chests.size() ? PieceType::Parse(chests[level]) : piece;
}
