#include <algorithm>
#include "board/piece_ids.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/packed.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "old_saves/kites.h"
#include "old_saves/monuments.h"
#include "old_saves/packing.h"
#include "old_saves/raw_migration_utils.h"
#include "old_saves/steps.h"
#include "profile/user_profile.h"

namespace {
using namespace RawMigrationUtils;

int CurrencyId(std::string_view name) { return Currency::GetCurrencyDef(name)->Id; }
void RemoveFirst(std::vector<int>& list, int value) {
    if (const auto found = std::ranges::find(list, value); found != list.end()) list.erase(found);
}

// Older saves have a single market offer. Moves this offer to a list, which the step of version 3019 reads.
void ListOffer(Json& save) {
    auto* market = PlayerPart(save, "MarketSaveComponent");
    const auto* start = PlayerPart(save, "MarketSaveComponent", "OfferTimerStartTime");
    if (!start || start->get_ref<const std::string&>().empty()) return;
    const auto offer = std::to_string(GetCurrency(save, CurrencyId(Currency::Offer)));
    const auto since = std::to_string(Long(start->get_ref<const std::string&>()));
    (*market)["OfferTimerStartTime"] = "";
    (*market)["Offers"] = Json::array({offer + ",1," + since});
}

// Players who haven't completed lesson 3 start a new game, with the current tutorial.
constexpr int kRequiredLesson = 3;
bool HasLearntToMerge(Json& save) { return Holds(GetTutorialsList(save, false), kRequiredLesson); }

void RenumberLessons(Json& save) {
    static const OrderedMap<int, std::vector<int>> kNew{
        {0, {1, 2}}, {1, {1, 2}}, {2, {1, 2}},       {3, {1, 2}}, {4, {3}},   {5, {5}},  {9, {12}},
        {10, {15}},  {11, {4}},   {14, {7, 10, 11}}, {19, {6}},   {22, {13}}, {23, {8}}, {24, {14}},
        {25, {-6}},  {26, {-5}},  {30, {-4}},        {31, {19}},  {33, {18}}, {36, {20}}};
    if (!HasLearntToMerge(save)) return ClearProgress(save);
    std::vector<int> steps;
    for (const bool started : {false, true})
        for (const int old : GetTutorialsList(save, started))
            if (const auto found = kNew.find(old); found != kNew.end())
                for (const int step : found->second)
                    if (!Holds(steps, step)) steps.push_back(step);
    SetTutorialsList(save, true, steps);
    SetTutorialsList(save, false, steps);
}
void SplitFirstFog(Json& save) {
    auto fogs = GetClearedFogsList(save);
    std::vector<int> known_lessons;  // Lessons about things that the player has already uncovered.
    if (Holds(fogs, "Fog 5_1")) known_lessons.push_back(12);
    if (Holds(fogs, "Fog 8_1")) known_lessons.push_back(16);
    if (Holds(fogs, "Fog 4_1")) {
        fogs.emplace_back("Fog 402");
        *MainIslandPart(save, "FogSaveComponent", "CompleteFogs") = Joined(fogs, ";");
        known_lessons.insert(known_lessons.end(), {9, 17});
    }
    for (const int step : known_lessons) CompleteTutorialStep(save, step);
}

void MoveLesson20(Json& save) {
    if (!HasLearntToMerge(save)) return ClearProgress(save);
    for (const bool started : {true, false}) {
        auto steps = GetTutorialsList(save, started);
        RemoveFirst(steps, 19);
        if (Holds(steps, 20)) {
            RemoveFirst(steps, 20);
            steps.push_back(19);
        }
        SetTutorialsList(save, started, steps);
    }
}

void ChainMinesToWonders(Json& save) {
    static constexpr int kMines[] = {PieceType::MN_C, PieceType::MN_D, PieceType::MN_E,
                                     PieceType::MN_F, PieceType::MN_G, PieceType::MN_H,
                                     PieceType::MN_I, PieceType::MN_J, PieceType::MN_K};
    constexpr int kComplete = 4, kLockedWithCondition = 5;
    EditTexts(MainIslandPart(save, "FieldDefComponent", "Buildings"), [](std::string& building) {
        auto parts = Parts(building, ',');
        if (Holds(kMines, Number(parts.at(0))) && Number(parts.at(4)) != kComplete) {
            parts[4] = std::to_string(kLockedWithCondition);
            building = Joined(parts, ", ");
        }
        return true;
    });
}

void ForgetOrdersOfLateLevels(Json& save) {
    constexpr std::pair<std::string_view, int> kDishes[] = {{"RC_AH", 27}, {"RC_AI", 28}, {"RC_K", 28}};
    constexpr int kEnough = 1;  // OrderState::Enough. Orders in later states are already paid.
    const int level = GetCurrency(save, CurrencyId(Currency::Level));
    EditTexts(MainIslandPart(save, "OrdersSaveComponent", "Orders"), [&](const std::string& order) {
        const auto parts = Parts(order, ',');
        return std::ranges::none_of(kDishes, [&](auto& dish) {
            return level >= dish.second && parts.at(0) == dish.first && Number(parts.at(2)) <= kEnough;
        });
    });
}

void PayBackForOpenFogs(Json& save) {
    std::int64_t paid = 0;
    auto* fogs = MainIslandPart(save, "FogSaveComponent", "InprogressFogs");
    if (!fogs) return;
    EditTexts(fogs, [&](const std::string& fog) {
        paid += Number(Parts(fog, ',').at(0));
        return true;
    });
    AddCurrency(save, CurrencyId(Currency::Mana), paid);
}

void EmptyMarket(Json& save) {
    auto* market = PlayerPart(save, "MarketSaveComponent");
    if (!market) return;
    if (market->contains("Slots")) (*market)["Slots"] = Json::array();
    (*market)["ResetMarketStartTime"] = std::to_string(DeviceClock::Unix());
}

// Returns when the offer started, as ISO 8601 text. If the market's list lacks the offer, returns the current time.
std::string StartOfOffer(Json& save, int offer) {
    if (const auto* offers = PlayerPart(save, "MarketSaveComponent", "Offers"); offers && offers->is_array())
        for (const auto& entry : *offers)
            if (const auto parts = Parts(entry.get<std::string>(), ','); parts.size() > 2 && Number(parts[0]) == offer)
                return DateTimeExtension::UnixTimeToDateTime(Long(parts[2])).Iso();
    return DateTimeExtension::GetCurrentTime().Iso();
}
// Offers used to be saved as lessons: a running offer as a started lesson, a finished offer as a completed lesson.
void LessonsBecomeOffers(Json& save) {
    constexpr struct {
        int lesson;
        const char* uid;
        int offer;
        const char* product;
    } kOffers[] = {{-6, "starter1a", 0, "bundletier7"},
                   {-5, "starter2", 1, "bundletier15"},
                   {-4, "unicorn1", 2, "bundletier10"},
                   {-8, "fluffy1", 3, "bundletier10"}};
    const auto* products = PlayerPart(save, "BaseInformationSaveComponent", "IapsList");
    const auto completed = GetTutorialsList(save, false);
    Json offers = {{"Active", Json::array()}, {"Buy", Json::array()}, {"Complete", Json::array()}};
    for (const bool started : {false, true}) {
        auto lessons = GetTutorialsList(save, started);
        for (int& lesson : lessons) {
            const auto found = std::ranges::find(kOffers, lesson, [](auto& of) { return of.lesson; });
            if (lesson == -7) lesson = -4;
            if (found == std::end(kOffers) || (started && Holds(completed, found->lesson))) continue;
            const Json offer = {{"Uid", found->uid}, {"Time", StartOfOffer(save, found->offer)}};
            offers[started ? "Active" : "Complete"].push_back(offer);
            if (!started && products && Holds(*products, Json(found->product))) offers["Buy"].push_back(offer);
        }
        if (!lessons.empty()) SetTutorialsList(save, started, lessons);
    }
    save["ComponentsCache"]["OfferSaveComponent"] = std::move(offers);
}

// In four chains, the trees OB1 to OB3 become OB4.
void ReplaceObstacles(Json& save) {
    static constexpr int kLast[] = {PieceType::OB4_D, PieceType::OB4_F, PieceType::OB4_H, PieceType::OB4_J};
    EditTexts(MainIslandPart(save, "FieldDefComponent", "Pieces"), [](std::string& piece) {
        auto parts = Parts(piece, ':');
        const int id = Number(parts.at(0));
        for (const int last : kLast)
            if (id < last && id >= last - 3) {
                parts[0] = std::to_string(last);
                piece = Joined(parts, ":");
            }
        return true;
    });
}

// The quest about the first mine. Players who have already cleared Fog 8_1 don't have to play it.
constexpr const char* kUseMine = "424_UseMine";
bool IsPastFirstMine(Json& save) { return Holds(GetClearedFogsList(save), "Fog 8_1"); }

void FinishFirstMine(Json& save) {
    auto* finished = MainIslandPart(save, "QuestSaveComponent", "FinishedQuests");
    if (!finished || finished->empty() || !IsPastFirstMine(save)) return;
    if (const auto* active = MainIslandPart(save, "QuestSaveComponent", "ActiveQuests"))
        for (const auto& quest : *active)
            if (QuestId(quest) == kUseMine) return;
    if (!Holds(*finished, Json(kUseMine))) finished->push_back(kUseMine);
}

void AddExtraBranches(Json& save) {
    if (!IsPieceUnlockedForField(save, PieceType::EXT_A1)) return;
    std::string branches = std::to_string(PieceType::EXT_A1);
    if (IsPieceUnlockedForField(save, PieceType::EXT_A9)) branches += "," + std::to_string(PieceType::EXT_B1);
    (*IslandPart(save, "MainFieldSaveComponent", "FieldDefComponent"))["ExtraPieces"] = branches;
}

// The first quests have a new order. If the player is in the middle of them, the quests that now come earlier count as
// finished, and the next quest starts.
void ReorderFirstQuests(Json& save) {
    Json none = Json::array(), no_more = Json::array();
    auto* active = MainIslandPart(save, "QuestSaveComponent", "ActiveQuests");
    auto* finished = MainIslandPart(save, "QuestSaveComponent", "FinishedQuests");
    if (!active) active = &none;
    if (!finished) finished = &no_more;
    std::vector<std::string> ids;
    for (const auto& quest : *active) ids.push_back(QuestId(quest));
    const auto done = finished->get<std::vector<std::string>>();
    const auto is_active = [&](std::string_view id) { return Holds(ids, id); };
    const auto is_known = [&](std::string_view id) { return is_active(id) || Holds(done, id); };

    const bool at_fifth = is_active("5_CreatePieceA5"), at_both = at_fifth && is_active("101_CreatePiece_A6");
    if (is_known("100_CreatePiece_A7") || at_both || (at_fifth && !is_known("101_CreatePiece_A6")))
        for (const char* id : {"427_CreatePiece_A3", "428_CreatePiece_A4"}) {
            if (Holds(done, id)) continue;
            finished->push_back(id);
            RemoveActiveQuest(save, {id});
        }
    const std::string next = GetAbTestCohort(save, "gnomeless") == "b" ? "415_HitTree" : "20_HitTree";
    if (!at_both || is_known(next)) return;
    active->push_back({{"Data",
                        {{"Quest", {{"Id", next}, {"State", 1}, {"ActiveTasksOrder", 0}}},
                         {"Tasks", Json::array({{{"Id", next}, {"State", 1}, {"CurrentValue", 0}}})}}}});
}

// In older versions, a mine of the last level stayed rubble forever once it was worked out, even if the player paid for
// the repair. Turns the rubble back into the mine, unless a builder is repairing it: the current game finishes such
// repairs correctly.
void RaiseLastMines(Json& save) {
    constexpr int kInProgress = 3, kLastRubble = PieceType::MN_A4Fake % 100;
    std::vector<int> under_way;
    EditTexts(MainIslandPart(save, "FieldDefComponent", "Buildings"), [&](const std::string& text) {
        Packed site(ToUtf16(text));
        int type = 0, state = 0;
        BoardPosition cell;
        site(type)(cell)(state);
        if (state == kInProgress) under_way.push_back(type);
        return true;
    });
    EditTexts(MainIslandPart(save, "FieldDefComponent", "Pieces"), [&](std::string& text) {
        Packed rubble(ToUtf16(text)), mine;
        int type = 0;
        rubble(type);
        if (type < PieceType::MN_A || type > PieceType::MN_M4Fake || type % 100 != kLastRubble) return true;
        if (Holds(under_way, type)) return true;
        mine(--type);
        for (BoardPosition cell; !rubble.AtEnd();) {
            rubble(cell);
            mine(cell);
        }
        text = ToUtf8(mine.Text());
        return true;
    });
}

// Four late quests no longer ask for trees, and need fewer actions. Scales the progress: 10 of 20 becomes 5 of 10.
void ReplaceTreesOfLateQuests(Json& save) {
    constexpr struct {
        std::string_view quest;
        int old_goal, new_goal;
    } kQuests[] = {{"559_HitTree", 20, 10}, {"622_HitTree", 40, 10}, {"633_HitTree", 40, 8}, {"L41_HitTree", 100, 12}};
    EditCounts(save, [&](std::string_view task, int& done) {
        for (const auto& [quest, old_goal, new_goal] : kQuests)
            if (task == quest) done = done * new_goal / old_goal;
    });
}

constexpr Step<Json> kDocumentSteps[] = {
    {2390, "the market has several offers", ListOffer},
    {3003, "the data of the first event is removed",
     [](Json& save) {
         for (const char* part : {"EventGameSaveComponent", "EventGame1SaveComponent"}) JsonText::Remove(save, part);
         save["CurrentFieldName"] = "main";
     }},
    {3009, "lessons have new numbers, and the first fog is split into two",
     [](Json& save) {
         RemoveActiveQuest(save, {"sec_69_CreatePiece_J3"});
         RenumberLessons(save);
         SplitFirstFog(save);
     }},
    {3010, "only one wonder of each kind stays", LeaveOneMonumentOfEachKind},
    {3011, "lesson 20 becomes lesson 19", MoveLesson20},
    {3012, "mines are chained until a wonder stands", ChainMinesToWonders},
    {3013, "orders of three late dishes are removed; lesson 16 counts as done after the eighth fog",
     [](Json& save) {
         ForgetOrdersOfLateLevels(save);
         if (Holds(GetClearedFogsList(save), "Fog 8_1")) CompleteTutorialStep(save, 16);
     }},
    {3014, "lamplight paid for fogs that aren't open yet is returned", PayBackForOpenFogs},
    {3015, "lesson -2 begins again",
     [](Json& save) {
         auto steps = GetTutorialsList(save, false);
         if (!Holds(steps, -2)) return;
         RemoveFirst(steps, -2);
         SetTutorialsList(save, false, steps);
     }},
    {3016, "balloons no longer sell pieces of these levels",
     [](Json& save) {
         using namespace PieceType;
         RemoveCloneBalloons(save, {B5,  B6, C5, C6, D5, D6,  E5,  E6, E10, F5,  F6,  G5,  G6,    G10,
                                    G11, H5, H6, I5, I6, I11, I12, J5, J6,  J11, J12, J13, NPC_E5});
     }},
    {3017, "the market has other goods", EmptyMarket},
    {3018, "random rewards are drawn anew",
     [](Json& save) {
         if (auto* sequences = PlayerPart(save, "SequenceSaveComponent", "Sequences")) *sequences = Json::array();
     }},
    {3019, "offers are no longer saved as lessons", LessonsBecomeOffers},
    {3020, "fewer kinds of four obstacles", ReplaceObstacles},
    {3021, "kites need no building sites", FinishKites},
    {3022, "the quest for the first mine is removed for players who are past it",
     [](Json& save) {
         if (IsPastFirstMine(save) || Holds(GetClearedFogsList(save), "Fog 6_1")) RemoveActiveQuest(save, {kUseMine});
     }},
    {3023, "kites and what follows them can be found", AddExtraBranches},
    {3024, "the quest for the first mine counts as done after the eighth fog", FinishFirstMine},
    {3025, "the first quests have a new order", ReorderFirstQuests},
    {3026, "sequences are packed", PackSequences},
    {3027, "boards are packed", PackBoards},
    {3028, "quests are packed", PackQuests},
    {3029, "players who haven't learnt to merge start a new game",
     [](Json& save) {
         if (!HasLearntToMerge(save)) ClearProgress(save);
     }},
    {3031,
     "mines of the last level come back from their rubble, and late quests ask for chests and beds instead of trees",
     [](Json& save) {
         RaiseLastMines(save);
         ReplaceTreesOfLateQuests(save);
     }},
};
static_assert(InOrder(kDocumentSteps, UserProfile::PROFILE_VERSION),
              "A new step comes last, with the PROFILE_VERSION before the change. Raise PROFILE_VERSION by one.");
}  // namespace

std::span<const Step<Json>> DocumentSteps() { return kDocumentSteps; }
