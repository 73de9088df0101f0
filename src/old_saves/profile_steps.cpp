#include <algorithm>
#include <cmath>
#include "board/board_definition.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "fields/field_def.h"
#include "fields/fog_save.h"
#include "fields/mists_data_manager.h"
#include "old_saves/migration_utils.h"
#include "old_saves/steps.h"
#include "pieces/match_definition.h"
#include "profile/air_ships.h"
#include "profile/base_information.h"
#include "profile/field_names.h"
#include "profile/user_purchases.h"
#include "profile/user_settings.h"
#include "progress/codex_save.h"
#include "quests/quest_save.h"
#include "trade/market_save.h"
#include "trade/orders_save.h"
#include "world/sky/clone_balloons.h"

// Ids written as plain numbers belong to pieces that the game no longer has.
namespace {
using namespace MigrationUtils;

template <class T>
Handle<T> OfIsland(UserProfile& profile) {  // Part of the current island's save. Null if missing.
    return profile.Field()->GetComponent<T>();
}
QuestSaveComponent& MainQuests(UserProfile& profile) {
    return *profile.GetComponent<MainFieldSaveComponent>()->GetComponent<QuestSaveComponent>();
}

std::vector<std::string> Words(std::string_view text) {
    const auto words = Split(text, ' ');
    return {words.begin(), words.end()};
}

struct Find {
    int chain, piece;
};
// Removes pieces from the Book of Things, so that the player can find them again. Pieces whose reward isn't collected
// yet stay.
void ForgetFinds(UserProfile& profile, std::initializer_list<Find> finds) {
    auto& chains = profile.GetComponent<CodexSaveComponent>()->Data;
    for (const auto& [first, piece] : finds)
        if (const auto chain = chains.find(first); chain != chains.end() && !Holds(chain->second.PendingReward, piece))
            std::erase(chain->second.Unlocked, piece);
}

// Moves the given parts of the player's save into a new save of the main island. Missing parts begin empty.
template <class... Part>
void MoveToMainField(UserProfile& profile) {
    profile.Remove<MainFieldSaveComponent>();
    auto* main = profile.Add<MainFieldSaveComponent>();
    const auto move = [&]<class T>(std::type_identity<T>) {
        const auto part = profile.GetComponent<T>();
        if (!part) return void(main->Add<T>());
        const auto kept = Share(part.Get());
        profile.UnRegisterComponent(*kept);
        main->RegisterComponent(kept);
    };
    (move(std::type_identity<Part>()), ...);
    profile.ToggleField(GameFieldNames::MAIN_FIELD_NAME);
}

void FillEventEnergy(UserProfile& profile) {
    for (const auto currency : {Currency::EventEnergy, Currency::EventEnergyLimit})
        profile.GetStorageItem(currency).Amount = 75;
}

// Sends the toadstool cellar (a mine) by air ship to players who cleared its fog before the game had this mine.
void BringMissingCellar(UserProfile& profile) {
    profile.ToggleField(GameFieldNames::MAIN_FIELD_NAME);
    const auto board = OfIsland<FieldDefComponent>(profile);
    const auto& cleared = OfIsland<FogSaveComponent>(profile)->CompleteFogIds();
    if (!board->Pieces || !Holds(cleared, "Fog 14_1")) return;
    const auto cellars = New<MatchDefinitionComponent>()->GetChain(PieceType::MN_D, false);
    const auto is_cellar = [&](auto& item) { return Holds(cellars, item.Id); };
    if (std::ranges::any_of(*board->Pieces, is_cellar)) return;

    OfIsland<AirShipSaveComponent>(profile)->Items.push_back({{43, -4}, {{PieceType::MN_D1, 1}}});
    const std::pair<int, int> loops[] = {{PieceType::MN_D1, 7}, {PieceType::MN_D2, 15}, {PieceType::MN_D3, -1}};
    for (const auto& [mine, left] : loops) {
        if (!board->Loops) return;
        const auto loop = std::ranges::find(*board->Loops, mine, &LoopSaveItem::Uid);
        if (loop == board->Loops->end()) return;
        loop->Value = left;
    }
}

void GoOnWithoutWaitingOrders(UserProfile& profile) {
    auto& orders = OfIsland<OrdersSaveComponent>(profile)->Orders;
    if (!orders) return;
    std::erase_if(*orders, [](auto& order) { return order.State <= OrderState::Enough; });
    for (auto& order : *orders)
        if (order.State == OrderState::InProgress) order.State = OrderState::Complete;
}

void BuildFoundIslanders(UserProfile& profile) {
    PieceType::Init();
    const auto board = profile.GetComponent<MainFieldSaveComponent>()->GetComponent<FieldDefComponent>();
    for (const auto& [first, chain] : profile.GetComponent<CodexSaveComponent>()->Data)
        if (PieceType::Is(first, PieceTypeFilter::Artifact))
            for (const int id : chain.Unlocked)
                if (PieceType::Is(id, PieceTypeFilter::Character)) board->BuildPiece(id);
}

// Some quests were added in the middle of the story. If the quest `ToCheck` is active or finished, the quests in
// `ToFinish` count as finished.
struct Def {
    std::string ToCheck;
    QuestIds ToFinish;
};
void FinishPassedQuests(UserProfile& profile, const std::vector<Def>& rules) {
    auto& quests = MainQuests(profile);
    for (const auto& [id, passed] : rules)
        if (IsActive(quests, id) || IsFinished(quests, id)) FinishStoryQuests(quests, passed);
}

// Crates were replaced by the parcels of the same chain.
IdMap CratesToBundles() {
    IdMap ids;
    constexpr int kCrates = 17000000, kBundles = 18000000, kChain = 100;
    constexpr std::pair<int, int> kLevels[] = {{0, 1}, {10, 2}, {11, 4}, {12, 6}};
    for (const auto& [crate, bundle] : kLevels)
        for (int chain = kChain; chain <= 9 * kChain; chain += kChain)
            ids.emplace(kCrates + chain + crate, kBundles + chain + bundle);
    return ids;
}
void ReplaceCrates(UserProfile& profile) {
    const auto ids = CratesToBundles();
    std::vector<int> old;
    for (const auto& [from, to] : ids) old.push_back(from);
    ReplaceIdsWithAirShips(profile, ids);
    RemovePieces(profile, old);
}

void FinishQuestsOfLateChains(UserProfile& profile) {
    auto& quests = MainQuests(profile);
    const auto& chains = profile.GetComponent<CodexSaveComponent>()->Data;
    if (const auto chain = chains.find(PieceType::NPC_G1); chain != chains.end())
        if (Holds(chain->second.Unlocked, PieceType::NPC_G)) FinishStoryQuests(quests, {"263_CreatePiece_NPC_G8"});
    if (IsFinished(quests, "152_CreatePiece_E10")) FinishStoryQuests(quests, {"264_CreatePiece_EM"});
    if (IsActive(quests, "152_CreatePiece_E10")) FinishStoryQuests(quests, {"152_CreatePiece_E10"});
    FinishPassedQuests(profile, {{"258_UseWorker", {"152_CreatePiece_E10", "264_CreatePiece_EM"}},
                                 {"183_CreatePiece_GM", {"266_CreatePiece_G11", "265_CreatePiece_G10"}},
                                 {"260_UseWorker", {"266_CreatePiece_G11", "265_CreatePiece_G10"}},
                                 {"239_CreatePiece_HM", {"267_CreatePiece_I11", "268_CreatePiece_I12"}},
                                 {"262_UseWorker", {"267_CreatePiece_I11", "268_CreatePiece_I12"}}});
}

// `Effectiveness` was the number of good merges. It is now the fraction of good merges: 0 to 1, or -1 without merges.
void CountGoodMergesAsShare(UserProfile& profile) {
    auto& counter = profile.BaseInformation()->MatchesCounter;
    const int total = counter->TotalMatchesCount;
    const double share = total == 0 ? -1 : std::nearbyint(double{counter->Effectiveness} / total * 1000) / 1000;
    counter = New<MatchesCounter>();
    counter->TotalMatchesCount = total;
    counter->Effectiveness = static_cast<float>(share);
}

void KeyHostessByHerPortrait(UserProfile& profile) {
    auto& chains = profile.GetComponent<CodexSaveComponent>()->Data;
    const auto old = chains.find(PieceType::NPC_A);
    if (old == chains.end()) return;
    const auto chain = std::exchange(old->second, {});
    chains.erase(PieceType::NPC_A);
    auto& there = chains[PieceType::NPC_A1];
    Join(there, chain);
    Join(there, {{PieceType::NPC_A1}, {}});
}

// Puts silver mist exactly where the mist table has it: silver light can't clear mist in other cells.
void LayMists(UserProfile& profile) {
    auto& pieces = profile.GetComponent<MainFieldSaveComponent>()->GetComponent<FieldDefComponent>()->Pieces;
    if (!pieces) return;
    PieceSaveItem mists{{}, PieceType::Mist, {}};
    for (const auto& mist : MistDef::AllOf(GameFieldNames::MAIN_FIELD_NAME))
        mists.Positions.push_back(mist.Position.SetZ(BoardLayer::Piece));
    if (const auto old = std::ranges::find(*pieces, PieceType::Mist, &PieceSaveItem::Id); old != pieces->end())
        pieces->erase(old);
    pieces->push_back(std::move(mists));
}

constexpr std::string_view kOldStory =
    "11_UseWorker 31_CreatePiece_B3 32_CreatePiece_A3 33_UseWorker 36_CreatePiece_C4 38_CreatePiece_C3 "
    "40_CreatePiece_B4 41_UseWorker 42_UseMine 44_CreatePiece_PR_D5 45_CollectIngredient "
    "46_CreatePiece_PR_E5 49_HitTree 52_KillField 54_OpenChest 55_CreatePiece_D3 57_UseMine "
    "72_CreatePiece_CR 77_CreatePiece_A4 78_CreatePiece_A3 85_OpenChest_CH_A 86_HitTree 88_CreatePiece_A3 "
    "89_KillTree 90_CreatePiece_B3 91_OpenChest 93_CreatePiece_B4 94_CreatePiece_C3 95_UseMine 96_UseMine "
    "97_CreatePiece_D3 102_CreatePiece_B3 103_CreatePiece_C5 104_CreatePiece_D4 105_OpenChest "
    "106_CreatePiece_C4 107_OpenChest 108_CollectIngredient 110_UseWorker 111_CreatePiece_B5 112_HitTree "
    "113_OpenChest 114_UseMine 115_CreatePiece_B6 116_CreatePiece_C3 117_HitTree 118_CreatePiece_D5 "
    "119_OpenChest 120_CollectIngredient 121_KillField 122_CreatePiece_B3 123_CreatePiece_E3 124_UseMine "
    "125_OpenChest 126_CreatePiece_C4 127_UseWorker";
const IdMap kFirstPieces{{2001, 1000001}, {2002, 1000002}, {2003, 1000003}, {2004, 1000004}, {2100, 1000100}};

constexpr Step<UserProfile> kProfileSteps[] = {
    {490, "the first pieces have new ids, and market slots count from 1",
     [](UserProfile& profile) {
         ReplacePieceIdFromTo(profile, kFirstPieces);
         for (auto& slot : profile.GetComponent<MarketSaveComponent>()->Slots) ++slot.Index;
     }},
    {522, "the first pieces get their new ids once more",
     [](UserProfile& profile) { ReplacePieceIdFromTo(profile, kFirstPieces); }},
    {560, "fogs are known by names instead of cells",
     [](UserProfile& profile) {
         const auto fogs = profile.GetComponent<FogSaveComponent>();
         if (!fogs) return;
         const auto centres = Words(
             "22,11,0 23,8,0 26,8,0 19,8,0 19,4,0 14,7,0 11,9,0 17,10,0 15,14,0 16,15,0 21,16,0 26,12,0 24,16,0 "
             "20,18,0");
         const auto rename = [&](std::string& id) {
             if (const auto at = std::ranges::find(centres, id); at != centres.end())
                 id = "Fog " + std::to_string(at - centres.begin() + 1);
         };
         auto cleared = fogs->CompleteFogIds();
         std::ranges::for_each(cleared, rename);
         fogs->SetCompleteFogIds(std::move(cleared));
         std::ranges::for_each(fogs->InProgress, rename, &FogSaveItem::Uid);
     }},
    {604, "quests for portraits that the player already has count as done",
     [](UserProfile& profile) {
         const auto quests = profile.GetComponent<QuestSaveComponent>();
         const auto& chains = profile.GetComponent<CodexSaveComponent>()->Data;
         const auto chain = chains.find(PieceType::NPC_F1);
         if (!quests || chain == chains.end()) return;
         const auto shows = [](int id) {
             return id == PieceType::NPC_F || (id >= PieceType::NPC_F3 && id <= PieceType::NPC_F8);
         };
         if (std::ranges::none_of(chain->second.Unlocked, shows)) return;
         for (const char* id : {"128_CreatePiece_NPC_F3", "129_CreatePiece_NPC_F4", "130_CreatePiece_NPC_F"})
             if (!IsFinished(*quests, id)) FinishStoryQuests(*quests, {id});
     }},
    {716, "orders are removed", [](UserProfile& profile) { OfIsland<OrdersSaveComponent>(profile)->Orders.emplace(); }},
    {724, "orders have one state fewer",
     [](UserProfile& profile) {
         if (auto& orders = OfIsland<OrdersSaveComponent>(profile)->Orders)
             for (auto& order : *orders)
                 if (order.State != OrderState::Enough)
                     order.State = static_cast<OrderState>(static_cast<int>(order.State) - 1);
     }},
    {731, "six more pieces have new ids, and their progress is reset",
     [](UserProfile& profile) {
         ReplacePieceIdFromTo(profile,
                              {{5001, 5010}, {5002, 5020}, {5003, 5030}, {5004, 5040}, {5005, 5050}, {5006, 5060}});
         ResetLife(profile, {5010, 5020, 5030, 5040, 5050, 5060});
     }},
    {1312, "four pieces are removed from the Book of Things, to be found again",
     [](UserProfile& profile) {
         ForgetFinds(profile, {{PieceType::SK1_PR, PieceType::SK3_PR},
                               {PieceType::Boost_CR1, PieceType::Boost_CR},
                               {PieceType::Soft1, PieceType::Soft5},
                               {PieceType::Soft1, PieceType::Soft6}});
     }},
    {1389, "one more piece is removed from the Book of Things, to be found again",
     [](UserProfile& profile) { ForgetFinds(profile, {{PieceType::Boost_WR1, PieceType::Boost_WR}}); }},
    {1881, "there are several islands: the player's old board becomes the main island",
     [](UserProfile& profile) {
         MoveToMainField<FieldDefComponent, QuestSaveComponent, FogSaveComponent, AirShipSaveComponent,
                         CloneBalloonSaveComponent, OrdersSaveComponent>(profile);
     }},
    {1882, "two islanders have one portrait fewer",
     [](UserProfile& profile) {
         ReplaceIdsWithAirShips(profile, {{3000408, PieceType::NPC_D7}, {PieceType::NPC_C6, PieceType::NPC_C5}});
         RemovePieces(profile, {3000408, PieceType::NPC_C6});
     }},
    {1893, "energy for events", FillEventEnergy},
    {1894, "quests for the removed portraits are removed",
     [](UserProfile& profile) {
         RemoveStoryQuests(*OfIsland<QuestSaveComponent>(profile),
                           {"155_CreatePiece_NPC_C6", "159_CreatePiece_NPC_D8"});
     }},
    {2006, "one more islander has one portrait fewer",
     [](UserProfile& profile) {
         ReplaceIdsWithAirShips(profile, {{PieceType::NPC_F8, PieceType::NPC_F7}});
         RemovePieces(profile, {PieceType::NPC_F8});
     }},
    {2021, "the story is new: its old quests are removed",
     [](UserProfile& profile) { RemoveStoryQuests(*OfIsland<QuestSaveComponent>(profile), Words(kOldStory)); }},
    {2115, "energy for events", FillEventEnergy},
    {2331, "two quests can be done again",
     [](UserProfile& profile) {
         RemoveStoryQuests(*OfIsland<QuestSaveComponent>(profile), {"109_CreatePiece_C9", "153_CreatePiece_CM"});
     }},
    {2499, "energy for events", FillEventEnergy},
    {2617, "a toadstool cellar for those who missed it", BringMissingCellar},
    {2656, "heaps of coins and crystals are one level higher",
     [](UserProfile& profile) {
         ReplacePieceIdFromTo(profile, {{PieceType::Soft2, PieceType::Soft3},
                                        {PieceType::Soft3, PieceType::Soft4},
                                        {PieceType::Hard2, PieceType::Hard3},
                                        {PieceType::Hard3, PieceType::Hard4},
                                        {PieceType::Hard4, PieceType::Hard5}});
         ReplacePieceIdFromTo(profile, {{PieceType::Soft1, PieceType::Soft2}, {PieceType::Hard1, PieceType::Hard2}},
                              true);
     }},
    {3000, "a present for replaced pieces, names for islands for sale, and no orders that wait for ingredients",
     [](UserProfile& profile) {
         if (profile.GetStorageItem(Currency::Level).Amount > 6) profile.Settings()->ReplaceCompensationAccepted = true;
         for (const auto& field : profile.GetComponentsBy<FieldSaveComponent>())
             if (const auto board = field->GetComponent<FieldDefComponent>())
                 if (auto& state = board->VIPIslandState; state && state->size() == 1) *state = "Island1:" + *state;
         GoOnWithoutWaitingOrders(profile);
     }},
    {3001, "builders have a new id",
     [](UserProfile& profile) { ReplacePieceIdFromTo(profile, {{3100001, PieceType::Worker1}}); }},
    {3002, "islanders that were found count as built", BuildFoundIslanders},
    {3003, "crates become bundles; quests of longer chains; merges are rated by the share of good ones",
     [](UserProfile& profile) {
         ReplaceCrates(profile);
         FinishQuestsOfLateChains(profile);
         CountGoodMergesAsShare(profile);
     }},
    {3004, "quests for more portraits count as done if the islander is awake",
     [](UserProfile& profile) {
         FinishPassedQuests(profile,
                            {{"76_CreatePiece_NPC_C", {"269_CreatePiece_NPC_C6"}},
                             {"130_CreatePiece_NPC_F", {"270_CreatePiece_NPC_F8"}},
                             {"139_CreatePiece_NPC_G", {"271_CreatePiece_NPC_G9"}},
                             {"191_CreatePiece_NPC_H", {"272_CreatePiece_NPC_H9"}},
                             {"198_CreatePiece_NPC_I", {"273_CreatePiece_NPC_I9", "274_CreatePiece_NPC_I10"}},
                             {"226_CreatePiece_NPC_J", {"275_CreatePiece_NPC_J9", "276_CreatePiece_NPC_J10"}},
                             {"246_CreatePiece_NPC_K",
                              {"277_CreatePiece_NPC_K9", "278_CreatePiece_NPC_K10", "279_CreatePiece_NPC_K11"}}});
     }},
    {3005, "islanders that were found count as built, also those of the last steps", BuildFoundIslanders},
    {3006, "the hostess has another key in the Book of Things", KeyHostessByHerPortrait},
    {3008, "silver mist in the west; two more quests for portraits count as done",
     [](UserProfile& profile) {
         FinishPassedQuests(profile,
                            {{"226_CreatePiece_NPC_J", {"275_CreatePiece_NPC_J9", "276_CreatePiece_NPC_J10"}}});
         LayMists(profile);
     }},
};
static_assert(InOrder(kProfileSteps, UserProfile::PROFILE_VERSION));
}  // namespace

std::span<const Step<UserProfile>> ProfileSteps() { return kProfileSteps; }
