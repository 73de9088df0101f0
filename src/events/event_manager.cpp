#include "events/event_manager.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "core/currency.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "events/event_rule.h"
#include "events/event_save.h"
#include "events/islands.h"
#include "fields/field_data_manager.h"
#include "profile/ab_tests.h"
#include "trade/customer.h"

namespace {
constexpr int kCheckSeconds = 30;
constexpr int kRemembered = 1800;      // How long Ended() lists an event, in seconds.
constexpr int kMinSecondsLeft = 3600;  // Events that end sooner don't begin any more.
constexpr int kLevelOfSeasons = 10;    // On lower levels the island has no room for a season's pieces.

DateTime Now() { return DateTimeExtension::GetCurrentTime(); }

// Tells lower modules which events run.
class RunningEvents : public IEventGames {
    bool IsInProgress(EventGameType type) const override {
        const auto events = EventGamesLogicComponent::Current();
        const auto event = events ? events->Active(type, EventGamesLogicComponent::On::ThisIsland) : nullptr;
        return event && event->State() == EventGameState::InProgress;
    }
    const CurrencyPair* RewardForBuilding(int piece) const override {
        const auto events = EventGamesLogicComponent::Current();
        const auto rush =
            events ? events->Active(EventGroup::Middle, EventGamesLogicComponent::On::ThisIsland) : nullptr;
        const bool counts = rush && rush->Settings.Like == EventGameType::GnomeRush && IsInProgress(rush->EventType);
        return counts ? GameData<EventGameDataManager>()->RewardOf(rush->EventType, piece) : nullptr;
    }
};

std::optional<EventGameType> TypeOf(const std::string& text) {
    if (const auto number = ReadInt(text)) return EventNumbered(*number);
    const auto named = EventNamed(text);
    return named && kEnumNames<EventGameType>[static_cast<std::size_t>(*named)] == text ? named : std::nullopt;
}

// Returns true if the event must stay although its start is in the future. This happens if the device's date was wrong
// when the event began, or is wrong now.
// The event then stays for as long as the player had already had it, at most three days. In this time, the player may
// correct the date.
bool IsKept(const EventGame& event) {
    constexpr std::int64_t kMoment = 600;
    return event.IsAhead() && kMoment + (Now() - event.AheadSince).WholeSeconds() < event.SecondsHad;
}
void RestoreHadFor(EventGame& event, const EventGameSaveItem& item) {
    constexpr std::int64_t kDay = 86400;
    event.AheadSince = Now();
    event.SecondsHad = std::min(item.SecondsHad, 3 * kDay);
    // If the event was in the future already when it was saved, subtracts the time since the last start of the game. At
    // most one day: if the date was wrong both times, the difference may seem to be years.
    if (item.AheadSince > 0)
        event.SecondsHad -= std::min((Now() - DateTimeExtension::SavedStart(item.AheadSince)).WholeSeconds(), kDay);
}

bool IsAnybodyHungry() {
    return std::ranges::any_of(CustomerComponent::All(), [](auto& customer) {
        return customer->Order &&
               (customer->Order->State() == OrderState::Waiting || customer->Order->State() == OrderState::Enough);
    });
}
}  // namespace

Handle<EventGamesLogicComponent> EventGamesLogicComponent::Current() { return BoardPart<EventGamesLogicComponent>(); }

std::vector<Handle<EventGame>> EventGamesLogicComponent::EventGames() const {
    auto events = GetCollection<EventGame>();
    std::erase_if(events, [](auto& event) { return event->IsEnd(); });
    std::ranges::stable_sort(events, {}, [](auto& event) { return event->StartTime; });
    return events;
}
Handle<EventGame> EventGamesLogicComponent::Active(EventGameType type, On where) const {
    for (const auto& event : EventGames())
        if (event->EventType == type && (where == On::AnyIsland || event->Settings.IsHere())) return event;
    return nullptr;
}
Handle<EventGame> EventGamesLogicComponent::Active(EventGroup group, On where) const {
    for (const auto& event : EventGames())
        if (event->Settings.Group == group && (where == On::AnyIsland || event->Settings.IsHere())) return event;
    return nullptr;
}
bool EventGamesLogicComponent::IsAnyActiveOn(std::string_view field) const {
    return std::ranges::any_of(EventGames(), [&](auto& event) { return event->Settings.FieldName == field; });
}

void EventGamesLogicComponent::OnRegisterEntity(ECSEntity&) {
    Add<LockerComponent>();
    EventGamesService::SetManager(New<RunningEvents>());
    Restore();
    ClearSaves();
    Islands::GrantWaitingPieces();
    if (const auto schedule = EventScheduleService::Current())
        schedule->OnReceived.Connect(this, &EventGamesLogicComponent::ApplySchedule);
    if (const auto purse = PurseService::Current())
        purse->OnDeal.Connect(this, [this](const Deal& deal) {
            if (deal.Product == Currency::Level) Check();
        });
    auto* timer = Add<TimerComponent>();
    timer->Delay = kCheckSeconds;
    timer->OnComplete.Connect(this, &EventGamesLogicComponent::Check);
    OnStateChanged.Connect(this, [this](EventGame& event) {
        if (!event.IsEnd()) return;
        Remember(event, Now());
        // Calls Check() before any other timer completes, because the next event may begin now.
        GetComponent<TimerComponent>()->Start(DateTime::OfUnix(0));
    });
    if (const auto orders = GameData<OrdersDataManager>())
        orders->OnOrdersChanged.Connect(this, [this] {
            // OrderRush begins only while a customer waits for a dish. Don't wait for the next regular check: the
            // player may serve the customer before it.
            if (IsAnybodyHungry()) Check();
        });
    ApplySchedule();
}

std::shared_ptr<EventGame> EventGamesLogicComponent::Build(int id, EventGameType type) const {
    auto event = New<EventGame>(id, type);
    if (const auto tables = GameData<EventGameDataManager>()) event->Steps = tables->Steps(type);
    return event;
}

void EventGamesLogicComponent::Restore() {
    const auto save = Saved<EventGameSaveComponent>();
    if (!save) return;
    ended_ = save->EndedGames;
    for (const auto& item : std::vector(save->EventGames)) {
        const auto event = Build(item.Id, item.Type);
        event->StartTime = DateTime::OfUnix(item.StartTime);
        event->IntroTime = DateTime::OfUnix(item.IntroTime);
        event->EndTime = DateTime::OfUnix(item.EndTime);
        event->PlayerStartTime = DateTime::OfUnix(item.PlayerStartTime);
        RestoreHadFor(*event, item);
        event->IsShowed = item.IsShowed;
        event->ShowedProgress = item.Progress;
        for (std::size_t i = 0; i < std::min(event->Steps.size(), item.Steps.size()); ++i) {
            event->Steps[i].IsNormalClaimed = item.Steps[i].Normal;
            event->Steps[i].IsPremiumClaimed = item.Steps[i].Premium;
        }
        // If the event was over, it continues in two cases:
        // - Its end is in the future again, because the device's date was corrected.
        // - It is a rush, and the main island is being loaded. Buildings that were finished before the rush ended then
        // still count.
        // A rush with all stages reached stays over.
        const bool rush = event->Settings.Group == EventGroup::Middle, has_all = rush && event->IsCompleteStep();
        const bool counts = event->EndTime > Now() || (rush && event->Settings.IsHere());
        const bool goes_on = item.State == EventGameState::Complete && counts && !has_all;
        const auto state = goes_on ? EventGameState::InProgress : item.State;
        event->ForceSetState(state);
        AddToCollection(event);
        if (item.LastChanceTime > 0) event->LastChance->Start(item.LastChanceSince());
        event->SetState(state);
    }
}

void EventGamesLogicComponent::ClearSaves() const {
    for (int number = 0; const auto type = EventNumbered(number); ++number) {
        const auto event = Active(*type);
        const auto rule = EventRule::Of(*type);
        if (!rule || (event && event->State() == EventGameState::InProgress)) continue;
        if (EventSettings::Of(*type).IsHere()) rule->ClearSave(*type);
    }
}

void EventGamesLogicComponent::ApplySchedule() {
    const auto schedule = EventScheduleService::Current();
    if (schedule && schedule->Entries()) {
        const auto entries = *schedule->Entries();
        for (const auto& event : EventGames()) {
            // Islands stay until their end time, even if they aren't in the schedule any more.
            const auto entry = std::ranges::find(entries, event->Id, &GameEventServerConfig::Id);
            if (entry != entries.end()) event->Schedule(*entry);
            else if (!event->Settings.IsIsland() && !IsKept(*event)) event->Kill();
        }
    }
    Check();
}

void EventGamesLogicComponent::Check() {
    for (const auto& event : GetCollection<EventGame>())
        if (event->IsEnd()) {
            Remember(*event, event->EndTime);
            UnRegisterComponent(*event);
        }
    GetComponent<TimerComponent>()->Start();
    const auto schedule = EventScheduleService::Current();
    const auto constants = GameData<ConstantsDataManager>();
    const auto field = GameData<FieldDataManager>();
    if (!schedule || !constants || !field) return;
    if (!schedule->Entries() || Locker()->IsLocked() || field->Settings().Name != GameFieldNames::MAIN_FIELD_NAME ||
        CurrencyHelper::Balance(Currency::Level) < constants->StartLevelEventGame)
        return;
    const auto tests = GameData<AbTestDataManager>();
    const std::string group = tests ? tests->GetGroupForTest(AbTestName::EVENT_GAME) : "";
    auto entries = *schedule->Entries();
    std::erase_if(entries,
                  [&](auto& entry) { return !entry.ABGroup.empty() && !group.empty() && entry.ABGroup != group; });
    std::ranges::stable_sort(entries, {}, &GameEventServerConfig::Start);
    for (const auto& entry : entries) {
        const auto type = TypeOf(entry.Type);
        if (!type || entry.Start > Now() || Now() + TimeSpan::Of(kMinSecondsLeft) >= entry.End) continue;
        MakeWay(*type);
        if (MayBegin(*type)) Begin(entry, *type);
    }
}

// Makes room for a new event of this type. Ends events that would prevent it, if their start is in the future because
// the device's date has changed: they would block the new event until their end.
void EventGamesLogicComponent::MakeWay(EventGameType type) const {
    for (const auto& event : EventGames())
        if (event->IsAhead() && !IsKept(*event) && event->Settings.Excludes(EventSettings::Of(type).Group))
            event->Kill();
}

bool EventGamesLogicComponent::MayBegin(EventGameType type) const {
    const auto& settings = EventSettings::Of(type);
    if (std::ranges::any_of(EventGames(), [&](auto& event) { return event->Settings.Excludes(settings.Group); }))
        return false;
    if (type == EventGameType::OrderRush) return IsAnybodyHungry();
    if (settings.Group != EventGroup::Seasonal) return true;
    return CurrencyHelper::Balance(Currency::Level) >= kLevelOfSeasons && std::ranges::none_of(ended_, [](auto& ended) {
               return ended.Group == EventGroup::Seasonal && std::abs(Now().Unix() - ended.Timestamp) <= kRemembered;
           });
}

void EventGamesLogicComponent::Begin(const GameEventServerConfig& entry, EventGameType type) {
    const auto event = Build(entry.Id, type);
    event->PlayerStartTime = Now();
    if (event->Settings.IsIsland()) Islands::Clear(event->Settings.FieldName);
    AddToCollection(event);
    event->ForgetTokens();  // If this leads to another Check(), the event must be in the collection already.
    event->Schedule(entry);
    event->NextState();
}

void EventGamesLogicComponent::Remember(const EventGame& event, DateTime end) {
    std::erase_if(ended_, [](auto& ended) { return std::abs(Now().Unix() - ended.Timestamp) > kRemembered; });
    if (!Holds(ended_, event.Id, &EndedEventGameDef::Id))
        ended_.push_back({event.Id, event.Settings.Group, end.Unix()});
}
