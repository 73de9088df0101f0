#include "monetization/offer_kinds.h"
#include <algorithm>
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/lessons.h"
#include "economy/workers.h"
#include "engine/system/plain_text.h"
#include "events/event_manager.h"
#include "fields/field_def.h"
#include "monetization/offer_data_manager.h"
#include "pieces/match_definition.h"
#include "progress/characters.h"
#include "quests/quests_data_manager.h"
#include "trade/market_logic.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/sky/air_ships.h"
#include "world/sky/clone_balloons.h"

namespace {
using Past = OfferSaveComponent;
constexpr double kHour = 3600, kDay = 24 * kHour;

// How many pieces of this type the player has on the board. Pieces on an island that is still for sale don't count.
int CountOf(int piece) {
    const auto islands = BoardPart<IslandsForSale>();
    const auto cells = FirstBoard()->BoardLogic()->PositionsCache()->GetPiecePositionsByType(piece);
    return static_cast<int>(
        std::ranges::count_if(cells, [&](auto& cell) { return !islands || !islands->IsForSale(cell); }));
}

// ---- packs

bool IsMet(const OfferDef::Condition& condition, Past& past) {
    const auto& [name, target] = condition;
    if (name == "Buy") return past.IsBought(target);
    if (name == "Didn`t buy") return !past.IsBought(target);
    if (name == "OfferEnd") return Past::Find(past.Complete, target);
    if (name == "OfferCooldown") return past.IsOverFor(target, 2 * kDay);
    if (name != "Level") return true;
    const auto level = ReadInt(target);
    return level && CurrencyHelper::Balance(Currency::Level) >= *level;
}
bool IsTimeForPack(const OfferDef& def, Past& past) {
    constexpr auto kQuest = "16_CompleteOrder";
    const auto quests = GameData<QuestsDataManager>();
    return !past.IsOver(def.Uid) && quests &&
           (quests->GetActiveQuestById(kQuest) || quests->IsQuestCompleted(kQuest)) &&
           std::ranges::all_of(def.Conditions, [&](const auto& condition) { return IsMet(condition, past); });
}

// ---- offers of events

std::optional<EventGameType> TypeOf(const OfferDef& def) {
    for (int number = 0; const auto event = EventNumbered(number); ++number)
        if (const auto& island = EventSettings::Of(*event); island.IsIsland() && island.FieldName == def.Field)
            return event;
    return EventNamed(def.Target("EventType"));
}
Handle<EventGame> EventOf(const OfferDef& def) {
    const auto events = EventGamesLogicComponent::Current();
    const auto type = TypeOf(def);
    return events && type ? events->Active(*type) : nullptr;
}
bool HasHoursLeft(const EventGame& event) {
    return DateTimeExtension::GetTimeLeft(event.EndTime).Seconds() > 2 * kHour;
}
bool IsTimeForIsland(const OfferDef& def, Past& past) {
    // The player must have built this level of the event's chain.
    constexpr std::size_t kLevel = 4;
    const auto event = EventOf(def);
    const auto field = Saved<FieldDefComponent>();
    if (!event || event->State() >= EventGameState::Complete || !HasHoursLeft(*event)) return false;
    if (!field || past.IsOver(def.Uid)) return false;
    const auto chain = BoardPart<MatchDefinitionComponent>()->GetChain(event->Settings.Chain);
    return chain.size() >= kLevel && field->IsPieceBuilt(chain[kLevel - 1]);
}
bool IsTimeForBoost(const OfferDef& def, Past& past) {
    const auto event = EventOf(def);
    return event && !past.IsOver(def.Uid) && HasHoursLeft(*event) && event->State() >= EventGameState::InProgress &&
           DateTimeExtension::GetTime(event->PlayerStartTime).Seconds() > 2 * kHour;
}
bool IsTimeForRush(const OfferDef& def, Past& past) {
    const auto event = EventOf(def);
    return event && !past.IsOver(def.Uid) && HasHoursLeft(*event) && event->State() < EventGameState::Complete &&
           event->Step() >= 1;
}
bool IsRushOver(const OfferDef& def) {
    const auto event = EventOf(def);
    return !event || event->State() >= EventGameState::Complete;
}

// ---- a red-cap, when the player has just hired an extra builder and has no red-cap

bool IsTimeForHelper(const OfferDef& def, Past& past) {
    const auto extra = BoardPart<WorkersComponent>()->Extra;
    if (!extra || !extra->IsStarted || DateTimeExtension::GetTime(extra->StartTime).Seconds() > 5) return false;
    const auto ships = BoardPart<AirShipLogicComponent>();
    const bool has_helper = CountOf(PieceType::Boost_WR) > 0 || (ships && ships->CheckPayload(PieceType::Boost_WR));
    return !has_helper && (!past.IsOver(def.Uid) || past.IsOverFor(def.Uid, 3 * kDay));
}

// ---- energy: first when the player opens the energy shop, then every few days

constexpr auto kEnergyShop = "EnergyShopWindow";

bool IsTimeForEnergy(const OfferDef& def, Past& past) {
    constexpr int kLevel = 6, kLittle = 20;
    // The shop must be in front: don't hide a turning lottery card, or a question about a purchase.
    const auto front = UIService::Current()->GetTopWindow();
    const auto market = BoardPart<MarketLogicComponent>();
    return !past.IsOver(def.Uid) && front && front->Name() == kEnergyShop &&
           CurrencyHelper::Balance(Currency::Level) >= kLevel && CurrencyHelper::Balance(Currency::Energy) < kLittle &&
           TutorialProgressService::IsCompeted(Lesson::Energy) &&
           TutorialProgressService::IsCompeted(Lesson::Lottery) && market && !market->IsFreeEnergyThere();
}
void TakePlaceOfShop(const OfferDef&, Past&) {
    if (const auto shop = UIService::Current()->GetShowed(kEnergyShop)) shop->CloseNow();
}
void ReturnToShop(const OfferDef&, bool is_buy) {
    if (!is_buy) UIService::Current()->ShowWindow(kEnergyShop);
}
bool IsTimeForMoreEnergy(const OfferDef& def, Past& past) {
    if (!past.IsOver(def.Uid)) return past.IsOverFor("energy1", 3 * kDay);
    return past.IsOverFor(def.Uid, past.IsBought(def.Uid) ? 3 * kDay : 5 * kDay);
}
// Deletes the record of an earlier purchase: the pause after this offer depends on whether the player buys it this
// time.
void ForgetPurchase(const OfferDef& def, Past& past) {
    if (const auto* bought = Past::Find(past.Buy, def.Uid))
        past.Buy.erase(past.Buy.begin() + (bought - past.Buy.data()));
}

// ---- portraits of islanders who are nearly awake

// Chooses the portrait part for which the offer is made. It must be one of the last three parts in the islander's
// chain, and the player must have two or four of it: one less than a merge takes. Returns the index of the highest such
// part in the chain, or -1 if there is none.
int PartOf(int islander) {
    const auto chain = BoardPart<MatchDefinitionComponent>()->GetChain(islander);
    const int size = static_cast<int>(chain.size());
    // Skip the part at `size - 3` of these islanders: offers of the kind "portrait" sell it.
    const bool skips = islander == PieceType::NPC_D || islander == PieceType::NPC_E || islander == PieceType::NPC_F;
    for (int i = size - 2; i >= std::max(0, size - 4); --i) {
        const int there = CountOf(chain[static_cast<std::size_t>(i)]);
        if ((there == 2 || there == 4) && !(skips && i == size - 3)) return i;
    }
    return -1;
}
bool IsTimeToNudge(const OfferDef& def, Past& past) {
    const auto islanders = GameData<CharactersDataManager>();
    if (!islanders || std::ranges::count(islanders->GetLockedCharacters(), def.Character()) == 0) return false;
    const int part = PartOf(def.Character());
    if (part < 0) return false;
    const auto* last = Past::Find(past.Active, def.Uid);
    if (!last) last = Past::Find(past.Complete, def.Uid);
    if (!last) return true;
    if (!last->Data) return false;
    const auto shown = last->Data->find(std::to_string(def.Character()));
    return shown != last->Data->end() && ReadInt(shown->second).value_or(0) < part;
}
void RememberPart(const OfferDef& def, Past& past) {
    if (auto* now = Past::Find(past.Active, def.Uid))
        now->Data.emplace()[std::to_string(def.Character())] = std::to_string(PartOf(def.Character()));
}
bool IsAwake(const OfferDef& def) {
    const auto chain = BoardPart<MatchDefinitionComponent>()->GetChain(def.Character());
    return CountOf(def.Character()) > 0 || (chain.size() > 1 && CountOf(chain[chain.size() - 2]) >= 3);
}
bool IsTimeToWake(const OfferDef& def, Past& past) {
    return !past.IsOver(def.Uid) && !IsAwake(def) && std::ranges::all_of(def.Conditions, [](const auto& condition) {
        return condition.Name != "Piece" || CountOf(PieceType::Parse(condition.Target)) == 2;
    });
}
void SendCopiesAway(const OfferDef& def, bool is_buy) {
    const auto balloons = BoardPart<CloneBalloonsComponent>();
    if (is_buy && balloons) balloons->RemoveChain(def.Character());
}

const OrderedMap<std::string_view, OfferKind> kKinds{
    // The kinds in [offers] of content/offers.tsv.
    {"pack", {IsTimeForPack}},
    {"island", {IsTimeForIsland}},
    {"boost", {IsTimeForBoost}},
    {"rush", {IsTimeForRush, IsRushOver}},
    {"helper", {IsTimeForHelper}},
    {"energy", {IsTimeForEnergy, nullptr, TakePlaceOfShop, ReturnToShop, false, true, true}},
    {"more_energy", {IsTimeForMoreEnergy, nullptr, ForgetPurchase, nullptr, false, false, true}},
    {"friend", {IsTimeToNudge, IsAwake, RememberPart, SendCopiesAway, true}},
    {"portrait", {IsTimeToWake, IsAwake, nullptr, SendCopiesAway}}};
}  // namespace

const OfferKind* OfferKind::Of(std::string_view base_uid) {
    static const auto offers = [] {
        auto table =
            ResourceConfigDataMapper("configs/offerKinds.data").LoadData<OrderedMap<std::string, std::string>>();
        if (!table) throw std::logic_error(table.error());
        return *std::move(table);
    }();
    const auto offer = offers.find(base_uid);
    return offer == offers.end() ? nullptr : &kKinds.at(offer->second);
}

bool OfferEvent::IsOver(const OfferDef& def) { return TypeOf(def) && !EventOf(def); }
bool OfferEvent::IsTimeUp(const OfferDef& def) { return TypeOf(def) && IsRushOver(def); }
std::optional<DateTime> OfferEvent::End(const OfferDef& def) {
    const auto event = EventOf(def);
    if (!event) return {};
    return event->EndTime - TimeSpan::Of(kHour);
}
DateTime OfferEvent::Begin(const OfferDef& def) {
    if (IsOver(def)) return DateTime::Max();  // The event is over: none of the offer's records counts any more.
    const auto event = EventOf(def);
    // True if the event seems to begin in the future, because the clock was wrong.
    const bool is_ahead = event && event->PlayerStartTime > DateTimeExtension::GetCurrentTime();
    return event && !is_ahead ? event->PlayerStartTime : DateTime::Min();
}
