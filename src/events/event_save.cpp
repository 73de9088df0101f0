#include "events/event_save.h"
#include <fmt/format.h>
#include <algorithm>
#include <limits>
#include "board/piece_type.h"
#include "engine/system/plain_text.h"
#include "events/event_manager.h"

namespace {
const InRecords<EventGameSaveComponent> registered("EventGameSaveComponent");

// Splits the text at semicolons. Parts that aren't whole numbers are read as 0.
std::vector<std::int64_t> Numbers(std::string_view text) {
    std::vector<std::int64_t> numbers;
    for (const auto part : Split(text, ';')) numbers.push_back(ReadLong(part).value_or(0));
    return numbers;
}
}  // namespace

std::string EventGameSaveItem::Serialize() const {
    std::string steps;
    for (const auto& step : Steps) steps += fmt::format("{:d}:{:d},", step.Normal, step.Premium);
    return fmt::format("{};{:d};{:d};{};{};{};null;{};{};{:d};{};{};{};{}", Id, static_cast<int>(Type),
                       static_cast<int>(State), StartTime, EndTime, IntroTime, steps.empty() ? "null" : steps, Progress,
                       IsShowed, LastChanceTime, PlayerStartTime, SecondsHad, AheadSince);
}
bool EventGameSaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';');
    auto numbers = Numbers(text);
    if (numbers.size() < 8 || !EventNumbered(numbers[1]) || numbers[2] < 0 ||
        numbers[2] > static_cast<int>(EventGameState::LastChance))
        return false;
    constexpr std::int64_t kLong = 7 * 86400;
    // Old saves have no SecondsHad: assume a week.
    if (numbers.size() < 13) numbers.resize(12), numbers.push_back(kLong);
    numbers.resize(14);
    Id = static_cast<int>(numbers[0]);
    Type = static_cast<EventGameType>(numbers[1]);
    State = static_cast<EventGameState>(numbers[2]);
    StartTime = numbers[3], EndTime = numbers[4], IntroTime = numbers[5];
    Steps.clear();
    if (parts[7] != "null")
        for (const auto step : Split(parts[7], ',', Empty::Drop))
            Steps.push_back({step.starts_with('1'), step.ends_with('1')});
    Progress = static_cast<int>(numbers[8]);
    IsShowed = numbers[9] == 1;
    LastChanceTime = numbers[10], PlayerStartTime = numbers[11], SecondsHad = numbers[12], AheadSince = numbers[13];
    return true;
}

std::string EndedEventGameDef::Serialize() const {
    return fmt::format("{};{};{}", Id, static_cast<int>(Group), Timestamp);
}
bool EndedEventGameDef::Deserialize(std::string_view text) {
    const auto numbers = Numbers(text);
    if (numbers.size() != 3) return false;
    Id = static_cast<int>(numbers[0]);
    Group = static_cast<EventGroup>(numbers[1]);
    Timestamp = numbers[2];
    return true;
}

void EventGameSaveComponent::AddReward(const CurrencyPair& pieces) {
    if (!EventGameReward) EventGameReward.emplace();
    int& there = EventGameReward->Payload[PieceType::Parse(pieces.Currency)];
    there += std::min(pieces.Amount, std::numeric_limits<int>::max() - there);
    MarkUnsaved();
}
void EventGameSaveComponent::Describe(Members& m) {
    m("EventGames", EventGames)("EventGameReward", EventGameReward)("EndedGames", EndedGames);
    m("CalendarStart", CalendarStart);
}
void EventGameSaveComponent::Collect() {
    const auto events = EventGamesLogicComponent::Current();
    if (!events) return;
    EndedGames = events->Ended();
    EventGames.clear();
    for (const auto& event : events->EventGames()) {
        auto& item = EventGames.emplace_back();
        item.Id = event->Id;
        item.Type = event->EventType;
        item.State = event->State();
        item.StartTime = event->StartTime.Unix(), item.EndTime = event->EndTime.Unix();
        item.IntroTime = event->IntroTime.Unix(), item.PlayerStartTime = event->PlayerStartTime.Unix();
        const bool ahead = event->IsAhead();
        item.SecondsHad = ahead ? event->SecondsHad : DateTimeExtension::GetTime(event->PlayerStartTime).WholeSeconds();
        item.AheadSince = ahead ? event->AheadSince.Unix() : 0;
        item.LastChanceTime = event->LastChance->IsStarted ? event->LastChance->StartTimeLong() : 0;
        for (const auto& step : event->Steps) item.Steps.push_back({step.IsNormalClaimed, step.IsPremiumClaimed});
        item.Progress = event->ShowedProgress;
        item.IsShowed = event->IsShowed;
    }
}
