#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/local_notifications.h"
#include "core/timer.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "progress/codex.h"
#include "quests/quest_condition.h"
#include "quests/quest_dialogs.h"
#include "quests/quest_save.h"
#include "support/opened_game.h"
#include "support/storage.h"
#include "world/sky/air_ships.h"

namespace {
OrderedMap<std::string, std::string> tables;  // Tables that the game reads instead of its own, by path.

std::string Quest(const std::string& kind, const std::string& id, const std::string& tasks) {
    std::string defs;
    for (const auto task : Split(tasks, ' '))
        defs += (defs.empty() ? "" : ",") + ("{\"TaskId\":\"" + std::string(task) + "\"}");
    return "{\"$type\":\"" + kind + "QuestEntity, GameAssembly\",\"Id\":\"" + id + "\",\"TaskDefs\":[" + defs +
           R"(],"ComponentsCache":{"QuestRewardComponent":{"Value":[{"Currency":"Coins","Amount":5}]},)"
           R"("QuestIntroComponent":{"Message":["Once","more"]},"QuestOutroComponent":{"Message":"There"}}})";
}
std::string Task(const std::string& kind, const std::string& id, const std::string& more = {}) {
    return "{\"$type\":\"Task" + kind + "Entity, GameAssembly\",\"Id\":\"" + id + "\"" + more + "}";
}
std::string Starter(const std::string& id, const std::string& more) { return "{\"Id\":\"" + id + "\"," + more + "}"; }

struct QuestsTest : Storage {
    ~QuestsTest() override {
        HybridConfigDataMapper::Updated = nullptr;
        tables.clear();
    }
    static void Use(const std::string& starters, const std::string& quests, const std::string& tasks) {
        tables = {{"configs/main_questStarters.data", "[" + starters + "]"},
                  {"configs/main_quests.data", "[" + quests + "]"},
                  {"configs/main_questTasks.data", "[" + tasks + "]"}};
        HybridConfigDataMapper::Updated = [](const std::string& path) -> std::unique_ptr<IDataMapper> {
            const auto found = tables.find(path);
            return found == tables.end() ? nullptr : std::make_unique<JsonStringDataMapper>(found->second);
        };
    }
    static QuestsDataManager& Open() {
        ApplicationInitializer::Launch();
        RunUntilOpen();
        return Quests();
    }
    static QuestsDataManager& Reload() {
        ReloadScene("main");
        while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
        RunUntilOpen();
        return Quests();
    }
    static QuestsDataManager& Quests() { return *GameData<QuestsDataManager>(); }
    static BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
    static int Done(std::string_view quest) {
        return std::dynamic_pointer_cast<TaskCounterEntity>(Quests().GetActiveQuestById(quest)->Tasks()[0])
            ->CurrentValue();
    }
};

// Each case raises an event. The task must count it as often as the last number says.
TEST_F(QuestsTest, TasksCountOnlyMatchingEvents) {
    using enum PieceTypeFilter;
    PieceType::Init();
    const auto chest = [](int type) {
        return [type] { Board().Events().Raise(ChestOpened{New<Piece>(type, &Board())}); };
    };
    const auto hit = [](int type) {
        return [type] { Board().Events().Raise(WorkStepDone{New<Piece>(type, &Board())}); };
    };
    const auto mine = [](int type) { return [type] { Board().Events().Raise(MineUsed{New<Piece>(type, &Board())}); }; };
    const auto merge = [](int type, int count) {
        return [=] { Board().Events().Raise(PiecesMatched{type, count, 0, 0, {}}); };
    };
    const auto earn = [](const char* what, int amount) { return [=] { CurrencyHelper::Grant({{what, amount}}); }; };
    const struct {
        std::string kind, keys;
        std::function<void()> act;
        int counts;
    } cases[] = {
        {"OpenChest", "", chest(PieceType::CH1_A), 1},
        {"OpenChest", R"(,"PieceUid":"CH_Free")", chest(PieceType::CH1_A), 0},
        {"OpenChest", "", chest(PieceType::GetIdsByFilter(Bag).at(0)), 0},
        {"OpenChestType", R"(,"PieceUid":"A3")", chest(PieceType::CH1_A), 1},
        {"OpenChestType", R"(,"PieceUid":"B3")", chest(PieceType::CH1_A), 0},
        // Driftwood counts as a tree of the gingerbread chain.
        {"HitTree", R"(,"PieceUid":"OB1_A")", hit(PieceType::OB1_TT), 1},
        {"HitTree", R"(,"PieceUid":"OB1_B")", hit(PieceType::OB1_TT), 0},
        {"HitTree", "", hit(PieceType::MN_A1), 0},
        {"UseMine", R"(,"PieceUid":"MN_A")", mine(PieceType::MN_A1), 1},
        {"UseMine", R"(,"PieceUid":"MN_B")", mine(PieceType::MN_A1), 0},
        {"Match", "", merge(PieceType::A1, 3), 1},
        {"Match", "", merge(PieceType::A3Fake, 1), 0},
        {"SuperMatch", R"(,"Value1":5)", merge(PieceType::A1, 4), 0},
        {"SuperMatch", R"(,"Value1":5)", merge(PieceType::A1, 9), 1},
        {"SuperMatch", R"(,"Value1":5)", merge(PieceType::A1, 10), 2},
        {"SuperMatch", "", merge(PieceType::A1, 10), 0},
        {"CurrencyCollect", R"(,"PieceUid":"Coins")", earn("Coins", 7), 7},
        {"CurrencyCollect", R"(,"PieceUid":"Coins")", earn("Mana", 7), 0},
        {"CollectIngredient", "", earn("PR_C5", 3), 3},
        {"CollectIngredient", "", earn("Coins", 3), 0},
        {"CurrencySpend", R"(,"PieceUid":"Energy")", [] { CurrencyHelper::Spend({"Energy", 4}); }, 4},
    };
    std::string quests, tasks, starters;
    for (int n = 0; n < static_cast<int>(std::size(cases)); ++n) {
        const auto id = std::to_string(n), comma = std::string(n > 0 ? "," : "");
        quests += comma + Quest("Story", id, id);
        tasks += comma + Task(cases[n].kind, id, cases[n].keys + ",\"TargetValue\":100");
        starters += comma + Starter("s" + id, "\"QuestToStartIds\":[\"" + id + "\"]");
    }
    Use(starters, quests, tasks);
    Open();
    for (int n = 0; n < static_cast<int>(std::size(cases)); ++n) {
        const auto before = Done(std::to_string(n));
        cases[n].act();
        EXPECT_EQ(Done(std::to_string(n)) - before, cases[n].counts) << cases[n].kind << cases[n].keys;
    }
}
// The target of a task may be random, or the number of certain pieces on the board. After a restart it must be the
// same. Tasks that the table doesn't have any more are skipped.
TEST_F(QuestsTest, KeepTheirTargetsAndProgressAfterARestart) {
    const auto drawn = Task("CompleteOrder", "drawn", ",\"TargetMin\":30,\"TargetMax\":30000");
    const auto plants = Task("ConvertProduct", "plants", R"(,"PieceUid":"PR_C1")");
    const auto starters = Starter("s", R"("QuestToStartIds":["q"])");
    Use(starters, Quest("Story", "q", "drawn plants gone"), drawn + "," + plants + "," + Task("Dummy", "gone"));
    const auto target = [](int task) {
        return std::dynamic_pointer_cast<TaskCounterEntity>(Quests().GetActiveQuestById("q")->Tasks()[task])
            ->TargetValue();
    };
    Open();
    const int orders = target(0), rows = target(1);
    EXPECT_GT(rows, 0) << "a new island has strawberry seeds";
    Board().Events().Raise(OrderCompleted{});
    Board().Events().Raise(ProductConverted{PieceType::PR_C1});
    for (const auto& cell : Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(PieceType::PR_C1))
        Board().BoardLogic()->RemovePieceAt(cell);
    Use(starters, Quest("Story", "q", "drawn plants"), drawn + "," + plants);
    Reload();
    EXPECT_EQ(target(0), orders);
    EXPECT_EQ(target(1), rows);
    EXPECT_EQ(Done("q"), 1);
    EXPECT_EQ(Quests().GetActiveQuestById("q")->State, QuestState::InProgress);
}

TEST_F(QuestsTest, KeepTheirProgressWhileTheTableLacksThem) {
    Use(Starter("s", R"("QuestToStartIds":["q"])"), Quest("Story", "q", "coins"),
        Task("CurrencyCollect", "coins", R"(,"PieceUid":"Coins","TargetValue":100)"));
    Open();
    CurrencyHelper::Grant({{"Coins", 7}});
    const auto known = std::exchange(tables["configs/main_quests.data"], "[]");
    Reload();
    EXPECT_FALSE(Quests().GetActiveQuestById("q"));
    tables["configs/main_quests.data"] = known;
    Reload();
    ASSERT_TRUE(Quests().GetActiveQuestById("q"));
    EXPECT_EQ(Done("q"), 7);
}

// Some pieces count even if the player found them before the quest began: wonders, the second piece of a chain, and
// parts of a portrait. Parts of a portrait also count if the islander is awake.
TEST_F(QuestsTest, PiecesMadeOnlyOnceCountEvenIfFoundBeforeTheQuestBegan) {
    Use(Starter("s", R"("QuestToStartIds":["portrait","found portrait","wonder","house","biscuit"])"),
        Quest("Story", "portrait", "portrait") + "," + Quest("Story", "found portrait", "found") + "," +
            Quest("Story", "wonder", "wonder") + "," + Quest("Story", "house", "house") + "," +
            Quest("Story", "biscuit", "biscuit"),
        Task("CreatePiece", "portrait", R"(,"PieceUid":"NPC_B3")") + "," +
            Task("CreatePiece", "found", R"(,"PieceUid":"NPC_C3")") + "," +
            Task("CreatePiece", "wonder", R"(,"PieceUid":"AM")") + "," +
            Task("CreatePiece", "house", R"(,"PieceUid":"A8")") + "," +
            Task("CreatePiece", "biscuit", R"(,"PieceUid":"A2")"));
    Open();
    const auto count = [](const char* quest) { return Quests().IsQuestCompleted(quest) ? 1 : Done(quest); };
    GameData<CodexDataManager>()->UnlockPiece(PieceType::AM, false);
    GameData<CodexDataManager>()->UnlockPiece(PieceType::A8, false);
    GameData<CodexDataManager>()->UnlockPiece(PieceType::A2, false);
    GameData<CodexDataManager>()->UnlockPiece(PieceType::NPC_C3, false);
    Reload();
    EXPECT_EQ(count("wonder"), 1);
    EXPECT_EQ(count("house"), 0);
    EXPECT_EQ(count("biscuit"), 1) << "the crumbs may be used up";
    EXPECT_EQ(count("found portrait"), 1);
    EXPECT_EQ(count("portrait"), 0);
    Board().Events().Raise(PieceReached{PieceType::NPC_B});
    EXPECT_EQ(count("portrait"), 1);
}

TEST_F(QuestsTest, QueuedActionsCanWaitForAQuest) {
    Use(Starter("s", R"("QuestToStartIds":["first"])"), Quest("Story", "first", "merge"),
        Task("Match", "merge", R"(,"TargetValue":1)"));
    auto& quests = Open();
    std::string done;
    const auto wait = [&](const char* quest, QuestState state) {
        const auto action = New<QueueActionComponent>();
        action->SetAction(Always{[&done, quest] { done += std::string(quest) + " "; }});
        action->AddCondition(CheckQuestCondition(quest, state));
        QueueService::Current()->AddAction(action);
    };
    for (int i = 0; i < 60; ++i) Frame::Step(1 / 60.0);
    wait("first", QuestState::New);
    wait("first", QuestState::Completed);
    wait("unknown", QuestState::New);
    Frame::Step(0.1);
    EXPECT_EQ(done, "first ");
    Board().Events().Raise(PiecesMatched{PieceType::A1, 3, 0, 0, {}});
    Frame::Step(0.1);
    EXPECT_EQ(done, "first first ");
    quests.FinishQuest("first");
    wait("first", QuestState::New);
    Frame::Step(0.1);
    EXPECT_EQ(done, "first first first ");
}

TEST_F(QuestsTest, EntriesWithADuplicateIdAreIgnored) {
    const auto a = Starter("s", R"("QuestToStartIds":["a"])"), quest = Quest("Story", "a", "a");
    const auto task = Task("CompleteOrder", "a", ",\"TargetValue\":3");
    Use(a, quest, task);
    Open();
    Board().Events().Raise(OrderCompleted{});
    Use(a + "," + Starter("s", R"("QuestToStartIds":["b"])") + "," + Starter("t", R"("QuestToStartIds":["c"])"),
        quest + "," + Quest("Story", "b", "a") + "," + Quest("Story", "c", "a"),
        task + "," + Task("CompleteOrder", "a", ",\"TargetValue\":1"));
    Reload();
    EXPECT_EQ(LogBook::errors, 2);
    LogBook::errors = 0;
    std::string open;
    for (const auto& one : Quests().ActiveQuests()) open += one->Id;
    EXPECT_EQ(open, "ac");
    EXPECT_EQ(Done("a"), 1);
}

TEST_F(QuestsTest, StartersBeginQuestsWhenTheirConditionsAreMet) {
    const std::string many = ",\"TargetValue\":9", now = R"(,"CompareOperator":"LessThan","TargetValue":1)";
    Use(Starter("first", R"("QuestToStartIds":["a","season","nobody"])") + "," +
            Starter("done", R"("QuestToStartIds":["b"],"AllowSilentComplete":true)") + "," +
            Starter("after", R"("QuestToStartIds":["c"],"Conditions":[
                {"$type":"QuestStartConditionQuestCompletedComponent, GameAssembly","Value":"b"},
                {"$type":"QuestStartConditionMaxActiveStoryQuestsCountComponent, GameAssembly","Value":"1"}])") +
            "," + Starter("never", R"("QuestToStartIds":["d"],"Conditions":[
                {"$type":"QuestStartConditionPlayerLevelComponent, GameAssembly","Value":"99"}])") +
            "," + Starter("later", R"("QuestToStartIds":["e"],"Conditions":[
                {"$type":"QuestStartConditionPlayerLevelComponent, GameAssembly","Value":"2"},
                {"$type":"QuestStartConditionMaxActiveStoryQuestsCountComponent, GameAssembly","Value":"2"}])") +
            "," + Starter("fell", R"("QuestToStartIds":["f"],"Conditions":[
                {"$type":"QuestStartConditionTreesStandingComponent, GameAssembly","Value":"1"}])") +
            "," + Starter("unknown", R"("QuestToStartIds":["nobody"])"),
        Quest("Story", "a", "a") + "," + Quest("Story", "b", "b") + "," + Quest("Story", "c", "a") + "," +
            Quest("Story", "d", "a") + "," + Quest("Story", "e", "a") + "," + Quest("Story", "f", "a") + "," +
            Quest("Story", "season", "season"),
        Task("CompleteOrder", "a", many) + "," + Task("CompleteOrder", "b", now) + "," +
            Task("SeasonalPiece", "season", R"(,"PieceUid":"SN_A1")"));
    Open();
    EXPECT_EQ(Quests().FinishedQuests(), std::vector<std::string>{"b"}) << "done before it began";
    EXPECT_TRUE(Quests().GetActiveQuestById("a"));
    EXPECT_TRUE(Quests().GetActiveQuestById("c"));
    EXPECT_FALSE(Quests().GetActiveQuestById("d"));
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), 0) << "and pays nothing";
    EXPECT_TRUE(Quests().CheckConditions().QuestIds.empty());
    CurrencyHelper::Grant({{Currency::Level, 1}});
    EXPECT_EQ(Quests().CheckConditions().QuestIds, std::vector<std::string>{"e"}) << "no season stands in its way";
    Board().BoardLogic()->AddPieceToBoard(20, 12, Board().CreatePieceFromType(PieceType::OB1_A));
    EXPECT_EQ(Quests().CheckConditions().QuestIds, (std::vector<std::string>{"e", "f"})) << "there is a tree";
    EXPECT_ANY_THROW(Quests().FinishQuest("a")) << "it isn't done";
    EXPECT_TRUE(Quests().GetActiveQuestById("a"));
}

// Only one errand is active at a time. Two in a row never have the same kind of task, and none has the kind that a
// story quest asks for at present. Kinds of the daily tasks are allowed.
TEST_F(QuestsTest, OnlyOneErrandIsActiveAndTheNextHasAnotherKindOfTask) {
    std::string starters, quests;
    for (const std::string id : {"order", "order2", "worker", "merge"}) {
        starters += (starters.empty() ? "" : ",") +
                    Starter("s" + id, R"("Mode":"Recurring","QuestToStartIds":[")" + id + "\"]");
        quests += (quests.empty() ? "" : ",") + Quest("Recurring", id, id);
    }
    Use(Starter("s", R"("QuestToStartIds":["story"])") + "," + starters,
        Quest("Story", "story", "all") + "," + Quest("Daily", "Daily", "cook") + "," + quests,
        Task("CompleteOrder", "order") + "," + Task("CompleteOrder", "order2") + "," + Task("UseWorker", "worker") +
            "," + Task("Match", "merge") + "," + Task("Match", "all", R"(,"TargetValue":100)") + "," +
            Task("CompleteOrder", "cook", ",\"Group\":10"));
    Open();
    Quests().StartNewDailyQuest();
    std::string last;
    for (int round = 0; round < 12; ++round) {
        for (int i = 0; i < 300 && Quests().ActiveQuestsOf<RecurringQuestEntity>().empty(); ++i) Frame::Step(1 / 60.0);
        const auto errands = Quests().ActiveQuestsOf<RecurringQuestEntity>();
        ASSERT_EQ(errands.size(), 1U);
        const auto kind = errands[0]->Tasks()[0]->Kind();
        EXPECT_NE(kind, last);
        last = kind;
        const auto id = errands[0]->Id;
        const int coins = CurrencyHelper::Balance("Coins");
        if (kind == "TaskUseWorkerEntity") Board().Events().Raise(WorkerUsed{});
        else Board().Events().Raise(OrderCompleted{});
        for (int i = 0; i < 300 && Quests().GetActiveQuestById(id); ++i) Frame::Step(1 / 60.0);
        EXPECT_EQ(CurrencyHelper::Balance("Coins"), coins + 5);
    }
    EXPECT_TRUE(Quests().FinishedQuests().empty());
}

// An errand must not ask for what the story will ask for soon. Otherwise the player could have the same task twice.
TEST_F(QuestsTest, ErrandsDontAskForWhatTheStoryWillAskForSoon) {
    const auto when = [](const std::string& id, const std::string& condition, const std::string& value) {
        return Starter("s" + id, R"("QuestToStartIds":[")" + id + R"("],"Conditions":[{"$type":"QuestStartCondition)" +
                                     condition + R"(Component, GameAssembly","Value":")" + value + "\"}]");
    };
    std::string starters = when("fell", "PlayerLevel", "3") + "," + when("dig", "FogCleared", "Fog 1_1") + "," +
                           when("open", "FogCleared", "Fog 3_1") + "," + when("cook", "PlayerLevel", "4") + "," +
                           when("build", "PlayerLevel", "4");
    std::string quests = Quest("Story", "fell", "tree") + "," + Quest("Story", "dig", "mine") + "," +
                         Quest("Story", "open", "chest") + "," + Quest("Story", "cook", "order") + "," +
                         Quest("Story", "build", "worker");
    for (const std::string id : {"tree", "mine", "chest", "order", "worker"}) {
        starters += "," + Starter("s" + id, R"("Mode":"Recurring","QuestToStartIds":[")" + id + "\"]");
        quests += "," + Quest("Recurring", id, id);
    }
    Use(starters, quests,
        Task("HitTree", "tree") + "," + Task("UseMine", "mine") + "," + Task("OpenChest", "chest") + "," +
            Task("CompleteOrder", "order") + "," + Task("UseWorker", "worker"));
    Open();
    const auto next = [] {
        for (int i = 0; i < 300 && Quests().ActiveQuests().empty(); ++i) Frame::Step(1 / 60.0);
        return Quests().ActiveQuests().empty() ? "" : Quests().ActiveQuests()[0]->Id;
    };
    const auto finish = [](const std::string& id) {
        Board().Events().Raise(WorkerUsed{});
        Board().Events().Raise(OrderCompleted{});
        for (int i = 0; i < 300 && Quests().GetActiveQuestById(id); ++i) Frame::Step(1 / 60.0);
    };
    for (int round = 0; round < 8; ++round) {
        const auto id = next();
        ASSERT_THAT(id, testing::AnyOf("order", "worker"));
        if (round == 7) CurrencyHelper::Grant({{"Level", 1}});
        finish(id);
    }
    EXPECT_EQ(next(), "chest") << "rather than none, as that fog may lie for long";
}

TEST_F(QuestsTest, DailyTasksComeEvenIfTheirLessonWasSkipped) {
    struct Taught : ITutorialProgress {
        bool IsCompeted(int) const override { return true; }
        bool IsStarted(int) const override { return true; }
    };
    Use(Starter("s", R"("QuestToStartIds":["92_CreatePiece_NPC_C4"],"Conditions":[
            {"$type":"QuestStartConditionPlayerLevelComponent, GameAssembly","Value":"50"}])"),
        Quest("Story", "92_CreatePiece_NPC_C4", "portrait") + "," + Quest("Daily", "Daily", "cook"),
        Task("Dummy", "portrait") + "," + Task("CompleteOrder", "cook", ",\"Group\":10"));
    Open();
    CurrencyHelper::Grant({{"Level", 50}});
    for (int i = 0; i < 600 && Quests().ActiveQuests().empty(); ++i) Frame::Step(1 / 60.0);
    TutorialProgressService::SetManager(New<Taught>());
    Quests().StartNewQuestsIfAny();
    for (int i = 0; i < 600 && !Quests().DailyQuest(); ++i) Frame::Step(1 / 60.0);
    TutorialProgressService::SetManager(nullptr);
    EXPECT_TRUE(Quests().DailyQuest());
}

TEST_F(QuestsTest, DailyTasksAreDrawnSavedAndReplacedTheNextDay) {
    DeviceClock::Hold(ToUtc(DateTime::Of(2026, 5, 2, 0, 30)));
    std::string tasks = Task("CompleteDailyTask", "all"), names = "all";
    for (const auto& [name, group, count] : {std::tuple("p", 10, 2), {"e", 20, 5}, {"n", 30, 4}, {"h", 40, 3}})
        for (int n = 0; n < count; ++n) {
            const auto id = name + std::to_string(n);
            tasks += "," + Task("CompleteOrder", id, ",\"Group\":" + std::to_string(group));
            names += " " + id;
        }
    Use("", Quest("Daily", "Daily", names), tasks);
    Open();
    Quests().StartNewDailyQuest();
    const auto drawn = [] {
        std::vector<std::string> ids;
        for (const auto& task : Quests().DailyQuest()->ActiveTasks()) ids.push_back(task->Id);
        return ids;
    };
    const auto ids = drawn();
    std::string groups;
    for (const auto& id : ids) groups += id[0];
    EXPECT_EQ(groups, "ppennha");
    EXPECT_EQ(Quests().DailyTimer()->StartTime, DateTime::Of(2026, 5, 1, 1)) << "the day begins at one";
    const auto all = [] { return Quests().DailyQuest()->GetAllClearTask(); };
    EXPECT_EQ(all()->TargetValue(), 6);

    Reload();
    EXPECT_EQ(drawn(), ids);
    const auto notices = LocalNotificationsService::Current()->Running();
    EXPECT_TRUE(Holds(notices, NotifyType::DailyTimeout, &LocalNotifications::Notifier::Type));
    Board().Events().Raise(OrderCompleted{});
    EXPECT_TRUE(IsCompletedOrClaimed(all()->State));
    for (const auto& task : std::vector(Quests().DailyQuest()->ActiveTasks())) task->SetClaimedState();
    EXPECT_EQ(Quests().DailyQuest()->State, QuestState::Claimed);
    EXPECT_EQ(Quests().DailyQuestCompletedCount, 1);

    const auto list = UIService::Current()->ShowWindow("DailyQuestWindow");
    for (int i = 0; i < 60; ++i) Frame::Step(1 / 60.0);
    EXPECT_TRUE(list->IsOpen());
    DeviceClock::Step(TimeSpan::Of(1800));
    Frame::Step(1 / 60.0);
    EXPECT_FALSE(list->IsOpen()) << "it is yesterday's";
    EXPECT_EQ(Quests().DailyQuest()->State, QuestState::New) << "the next day";
    EXPECT_EQ(Quests().DailyQuestRewardIndex, 1);
    EXPECT_EQ(Quests().DailyTimer()->StartTime, DateTime::Of(2026, 5, 2, 1));
    DeviceClock::Release();
}

TEST_F(QuestsTest, UnclaimedDailyRewardsArePaidWhenTheDayEnds) {
    DeviceClock::Hold(ToUtc(DateTime::Of(2026, 5, 2, 0, 30)));
    const auto pays = [](const std::string& rewards) {
        return R"(,"ComponentsCache":{"QuestRewardComponent":{"Value":[)" + rewards + "]}}";
    };
    Use("", Quest("Daily", "Daily", "cook serve all"),
        Task("CompleteOrder", "cook", R"(,"Group":10)" + pays(R"({"Currency":"Coins","Amount":40})")) + "," +
            Task("CompleteOrder", "serve",
                 R"(,"Group":10,"TargetValue":2)" + pays(R"({"Currency":"Coins","Amount":7})")) +
            "," +
            Task("CompleteDailyTask", "all",
                 pays(R"({"Currency":"SK1_PR","Amount":2},{"Currency":"Crystals","Amount":5})")));
    const auto owned = [] {  // Coins, crystals, seed pouches, and the number of completed daily lists.
        return std::tuple(CurrencyHelper::Balance("Coins"), CurrencyHelper::Balance("Crystals"),
                          Board().BoardLogic()->GetComponent<AirShipLogicComponent>()->GetPayloadCountInAllAirships(
                              PieceType::Parse("SK1_PR")),
                          Quests().DailyQuestRewardIndex);
    };
    const auto cook = [](int dishes) {
        while (dishes-- > 0) Board().Events().Raise(OrderCompleted{});
    };
    const auto pass = [](int days) {
        DeviceClock::Step(TimeSpan::Of(days * 86400.0));
        for (int i = 0; i < 3; ++i) Frame::Step(1 / 60.0);
    };
    const auto go_to = [](const char* island) {
        ReloadScene(island);
        while (IsGameOpen()) Frame::Step(1 / 60.0);
        RunUntilOpen();
    };
    Open();
    Quests().StartNewDailyQuest();
    const auto [coins, crystals, none, first] = owned();
    cook(1);
    pass(1);
    EXPECT_EQ(owned(), std::tuple(coins + 40, crystals, 0, 0)) << "what isn't done brings nothing";
    EXPECT_EQ(PurseService::Current()->Shown("Coins"), coins) << "she sees it come";
    for (int i = 0; i < 300; ++i) Frame::Step(1 / 60.0);
    EXPECT_EQ(PurseService::Current()->Shown("Coins"), coins + 40);

    cook(2);
    Quests().ClaimDailyTasks({Quests().DailyQuest()->ActiveTasks()[0]});
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    EndGame();
    for (const bool is_saved : {false, true, true}) {
        Open();
        pass(3);
        EXPECT_EQ(owned(), std::tuple(coins + 87, crystals, 2, 1)) << "a whole list, and its gift";
        EXPECT_TRUE(!is_saved || ProfileService::Current()->SaveNow());
        EndGame();
    }

    Open();
    cook(2);
    UIService::Current()->ShowWindow("DailyQuestWindow");
    pass(1);
    EXPECT_EQ(owned(), std::tuple(coins + 87, crystals, 2, 1)) << "while she reads it the list stays";
    Application::OnPause(false);  // The player returns to the game: the window closes.
    EXPECT_EQ(owned(), std::tuple(coins + 134, crystals + 5, 2, 2));
    EXPECT_EQ(Quests().DailyQuest()->State, QuestState::New);

    cook(2);
    go_to("event1");
    pass(1);
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), coins + 134);
    go_to("main");
    pass(0);
    EXPECT_EQ(owned(), std::tuple(coins + 181, crystals + 5, 4, 3)) << "all waited for her at home";
    DeviceClock::Release();
}
}  // namespace
