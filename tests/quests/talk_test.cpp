// Tests quests as the player sees them: through windows and taps.
#include <gtest/gtest.h>
#include <set>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "fields/fogs_data_manager.h"
#include "quests/quest_dialogs.h"
#include "support/opened_game.h"
#include "support/storage.h"
#include "support/thumb.h"
#include "support/watcher.h"
#include "windows/quests/quest_list.h"
#include "windows/quests/talk_stage.h"

namespace {
struct TalkTest : Storage {
    static constexpr auto kFirst = "1_CreatePiece_PR_C4", kSecond = "2_ClearFog";
    TalkTest() {
        ApplicationInitializer::Launch();
        RunUntilOpen(true);
    }
    ~TalkTest() override { QuestDialogs::IsEnabled = true; }
    static bool Talks() { return UIService::Current()->IsShown(QuestTalk::kWindow); }
    static void TapThrough() {
        for (int taps = 0; taps < 30 && Talks(); ++taps) {
            UIService::Current()->OnBackButtonPress();
            Wait(0.5);
        }
    }
    static QuestsDataManager& Quests() { return *GameData<QuestsDataManager>(); }
    static void GrowTheBed() { BoardService::Current()->FirstBoard()->Events().Raise(PieceReached{PieceType::PR_C4}); }
    static int Coins() { return CurrencyHelper::Balance("Coins"); }
};

TEST_F(TalkTest, OffersAQuestPaysItAndOffersTheNextOne) {
    Wait(0.2);
    ASSERT_TRUE(Talks()) << "the story begins with a word";
    EXPECT_FALSE(Quests().GetActiveQuestById(kFirst)) << "not before she has heard of it";
    for (int taps = 0; taps < 30 && UIService::Current()->IsAnyOpen(); ++taps) {
        UIService::Current()->OnBackButtonPress();
        Wait(0.1);
    }
    EXPECT_TRUE(Talks()) << "the island answers while its card still flies";
    Wait(2);
    EXPECT_FALSE(Talks());
    ASSERT_TRUE(Quests().GetActiveQuestById(kFirst));
    EXPECT_TRUE(QuestList::Shown()->ButtonOf(kFirst));

    const int coins = Coins();
    GrowTheBed();
    Wait(1);
    EXPECT_TRUE(Talks());
    EXPECT_EQ(Coins(), coins);
    TapThrough();
    Wait(2);
    EXPECT_EQ(Coins(), coins + 10);
    EXPECT_TRUE(Quests().IsQuestCompleted(kFirst));
    EXPECT_TRUE(Quests().GetActiveQuestById(kSecond)) << "the same talk ran on into the next quest";
    EXPECT_FALSE(QuestList::Shown()->ButtonOf(kFirst));
    EXPECT_TRUE(QuestList::Shown()->ButtonOf(kSecond));
}

TEST_F(TalkTest, EndsOnlyOnceEvenIfThePlayerTapsFast) {
    Wait(1);
    int ends = 0;
    UIService::Current()->GetShowed(QuestTalk::kWindow)->Owner()->GetBelow<TalkStage>()->OnFinished.Connect(Always{[&] {
        ++ends;
    }});
    for (int taps = 0; taps < 60 && Talks(); ++taps) {
        UIService::Current()->OnBackButtonPress();
        Wait(0.1);
    }
    EXPECT_EQ(ends, 1);
}

TEST_F(TalkTest, ShowsNewQuestsForAMomentEvenIfThePlayerTapsFast) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    GrowTheBed();
    double seen = 0;
    for (int taps = 0; taps < 100 && !Quests().GetActiveQuestById(kSecond); ++taps) {
        const auto talk = UIService::Current()->GetShowed(QuestTalk::kWindow);
        if (talk && talk->Owner()->Find("talk/cards/scroll")->IsOn()) seen += 0.1;
        UIService::Current()->OnBackButtonPress();
        Wait(0.1);
    }
    EXPECT_GT(seen, 0.7);
}

TEST_F(TalkTest, ATapRightAfterItsEndDoesntReachTheIsland) {
    Wait(2);
    bool ends = false;
    UIService::Current()->GetShowed(QuestTalk::kWindow)->Owner()->GetBelow<TalkStage>()->OnFinished.Connect(Always{[&] {
        ends = true;
    }});
    for (int taps = 0; taps < 20 && !ends; ++taps) {
        for (const double pause : {0.07, 0.18}) {
            if (Touch::Find(0)) Thumb::Up(0);
            else Thumb::Down(0, Drawing::screen * 0.5F);
            const auto* finger = Touch::Find(0);
            EXPECT_TRUE(!finger || finger->began_over_ui);
            Wait(pause);
        }
    }
    EXPECT_TRUE(ends);
    Thumb::Up(0);
    Thumb::Down(0, Drawing::screen * 0.5F);
    EXPECT_TRUE(Touch::Find(0)->began_over_ui);
    Thumb::Up(0);
    Wait(0.5);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen()) << "the island answers while her card still flies";
}

TEST_F(TalkTest, ProgressOfAQuestIsShownBesideItsCard) {
    Wait(0.2);
    TapThrough();
    Wait(5);  // Until the tag "New!" beside the card is gone.
    const auto quest = Quests().GetActiveQuestById(kFirst);
    quest->SetInProgressState();
    quest->OnChanged(*quest, quest->FirstTask().Get());
    Wait(0.5);
    auto& card = *QuestList::Shown()->ButtonOf(kFirst)->Owner();
    const auto* news = card.Find("arrow");
    EXPECT_TRUE(news->IsOn());
    EXPECT_GT(news->box->InWorld({0, 0}).x, card.box->InWorld({1, 0}).x);
}

TEST_F(TalkTest, PaysWithoutATapButWaitsForOneBeforeTheNextQuest) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    const int coins = Coins();
    GrowTheBed();
    Wait(12);
    EXPECT_EQ(Coins(), coins + 10);
    EXPECT_TRUE(Talks()) << "what is asked for waits for her";
    EXPECT_FALSE(Quests().GetActiveQuestById(kSecond));
}

// The player has cleared the fog before the quest asks for it. The quest must count as completed.
TEST_F(TalkTest, AQuestIsCompletedAtOnceIfItsFogWasClearedBefore) {
    GameData<FogsDataManager>()->RemoveFog(*GameData<FogsDataManager>()->GetFogPositionByUid("Fog 5_1"));
    Quests().StartQuests({"503_ClearFog_5", "504_ClearFog_6"});
    EXPECT_EQ(Quests().GetActiveQuestById("503_ClearFog_5")->State, QuestState::Completed);
    EXPECT_EQ(Quests().GetActiveQuestById("504_ClearFog_6")->State, QuestState::New);
}

// After a reward, a talk waits until the reward has landed, and then for some seconds or for a tap.
TEST_F(TalkTest, WaitsUntilAFlyingRewardHasLanded) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    CurrencyHelper::Grant({{"Coins", 5}})->Fly({400, 300});
    GrowTheBed();
    Wait(3);
    EXPECT_FALSE(Talks());
    Thumb::Down(0, {5, 5});
    Thumb::Up(0, {5, 5});
    Wait(0.3);
    EXPECT_FALSE(Talks()) << "she may tap again";
    Wait(1);
    EXPECT_TRUE(Talks());
    TapThrough();
    Wait(5);
    CurrencyHelper::Grant({{"Coins", 5}})->Fly({400, 300});
    GameData<FogsDataManager>()->RemoveFog(*GameData<FogsDataManager>()->GetFogPositionByUid("Fog 1_1"));
    Wait(3);
    EXPECT_FALSE(Talks());
    Wait(4);
    EXPECT_TRUE(Talks()) << "without a touch, too";
}

TEST_F(TalkTest, DoesntBeginDuringATouchOrOverAWindow) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    GrowTheBed();
    Wait(0.5);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen()) << "her card still goes: the island answers";
    Thumb::Down(0, {5, 5});
    Wait(2);
    EXPECT_FALSE(Talks());
    Thumb::Up(0, {5, 5});
    UIService::Current()->ShowWindow("SettingsWindow");
    Wait(2);
    EXPECT_FALSE(Talks());
    UIService::Current()->CloseWindow("SettingsWindow");
    Wait(1);
    ASSERT_TRUE(Talks());
    EXPECT_EQ(UIService::Current()->GetShowed(QuestTalk::kWindow)->Owner()->box->Alpha(), 1) << "it can be seen";
}

TEST_F(TalkTest, WaitsAFewSecondsThenPaysAllCompletedQuestsTogether) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    const auto other = "7_CreatePiece_PR_A5";
    Quests().StartQuests({other, "86_HitTree"});
    GrowTheBed();
    Quests().GetActiveQuestById(other)->ForceComplete(true);
    Wait(2);
    EXPECT_FALSE(Talks()) << "there is something else to do";
    Wait(6);
    ASSERT_TRUE(Talks());
    TapThrough();
    for (const auto done : {kFirst, other}) EXPECT_TRUE(Quests().IsQuestCompleted(done)) << done;
    Wait(10);
    EXPECT_FALSE(Talks());
}

TEST_F(TalkTest, RepeatsNoCommonLineBeforeAllHaveBeenShown) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    const auto is_line = [](int n) {
        return LocalizationService::Current()->IsExists("conversation.common.message" + std::to_string(n));
    };
    std::set<std::string> heard;
    for (int n = 1; is_line(n); ++n) {
        const auto window = UIService::Current()->ShowWindow(QuestTalk{.Offer = {"R1_HitTree", {"R1_HitTree"}}});
        const auto listens = window->Owner()->Find("talk")->Get<TalkStage>()->OnStarted.Connect(
            Always{[&](const ConversationAction& action) { heard.insert(action.Message); }});
        Wait(0.5);
        EXPECT_EQ(heard.size(), n);
        window->CloseNow();
        Wait(0.1);
    }
}

// Whenever the player leaves the game, they get the reward exactly once, and the story continues.
TEST_F(TalkTest, PaysTheRewardOnceEvenIfThePlayerLeavesInTheMiddle) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    GrowTheBed();
    const int coins = Coins();
    // The player leaves before the talk, during the talk, and while the reward flies.
    for (const double seconds : {0.1, 3.0, 3.5, 4.0}) {
        Wait(seconds);
        if (Talks()) UIService::Current()->OnBackButtonPress();
        ReloadScene("main");
        while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
        RunUntilOpen(true);
        EXPECT_EQ(Coins(), Quests().IsQuestCompleted(kFirst) ? coins + 10 : coins);
    }
    Wait(0.2);
    TapThrough();
    Wait(2);
    EXPECT_EQ(Coins(), coins + 10);
    EXPECT_TRUE(Quests().IsQuestCompleted(kFirst));
    EXPECT_TRUE(Quests().GetActiveQuestById(kSecond));
}

TEST_F(TalkTest, DailyTasksPayOneByOneAndTheGiftComesWhenAllAreClaimed) {
    Wait(0.2);
    TapThrough();
    Wait(2);
    Quests().StartNewDailyQuest();
    const auto quest = Quests().DailyQuest();
    UIService::Current()->ShowWindow("DailyQuestWindow");
    Wait(1);
    const auto window = UIService::Current()->GetShowed("DailyQuestWindow");
    const auto button = [&](int row) {
        return window->Owner()
            ->Find("#ScrollView")
            ->Find("content")
            ->Children()[static_cast<std::size_t>(row)]
            ->Find("#ClaimButton");
    };
    const auto tap = [&](int row) { button(row)->Get<Button>()->OnClick(0); };
    const auto says = [&](int row) { return button(row)->GetBelow<Label>()->Text(); };
    std::map<std::string, int> owned;
    for (const auto& task : std::vector(quest->ActiveTasks())) {
        if (task == quest->GetAllClearTask()) continue;
        for (const auto& [currency, amount] : RewardsOf(*task)) owned[currency] += amount;
        task->State = QuestState::Completed;
    }
    for (auto& [currency, amount] : owned) amount += CurrencyHelper::Balance(currency);
    const int all = static_cast<int>(quest->ActiveTasks().size());
    tap(all - 1);  // The last row is the gift for all tasks. It can't be claimed yet.
    EXPECT_FALSE(IsCompletedOrClaimed(quest->GetAllClearTask()->State));
    for (int row = 0; row < all - 1; ++row) {
        EXPECT_EQ(says(all - 1), "Show me") << "the gift waits for what is left";
        tap(row);
        tap(row);
    }
    EXPECT_EQ(says(all - 1), "Claim");
    for (const auto& [currency, amount] : owned) EXPECT_EQ(CurrencyHelper::Balance(currency), amount) << currency;
    EXPECT_EQ(quest->GetAllClearTask()->State, QuestState::Completed);
    struct Reports : IAnalyticsManager {
        void SendPurchase(std::string_view place, std::string_view, const std::vector<CurrencyPair>&,
                          const std::vector<CurrencyPair>& collected) override {
            if (place == "screen_daily") told = collected;
        }
        std::optional<std::vector<CurrencyPair>> told;
    };
    const auto reports = New<Reports>();
    AnalyticsService::SetManager(reports);
    tap(all - 1);
    AnalyticsService::SetManager(nullptr);
    EXPECT_EQ(reports->told, std::vector<CurrencyPair>()) << "the gift is a piece: only money is reported";
    EXPECT_EQ(quest->State, QuestState::Claimed);
    EXPECT_EQ(Quests().DailyQuestCompletedCount, 1);
    Wait(1);
    EXPECT_FALSE(UIService::Current()->IsShown("DailyQuestWindow"));
}

TEST_F(TalkTest, DailyTaskWindowMarksTheGiftOfTheCurrentDay) {
    Quests().StartNewDailyQuest();
    for (std::size_t day = 0; day < RewardsOf(*Quests().DailyQuest()->GetAllClearTask()).size(); ++day) {
        Quests().DailyQuestRewardIndex = static_cast<int>(day);
        const auto window = UIService::Current()->ShowWindow("DailyQuestWindow");
        const auto days = window->Owner()->Find("#SequenceView")->Children();
        ASSERT_LT(day, days.size());
        EXPECT_TRUE(days[day]->Find("#LineItemFill")->IsOn()) << day;
        window->CloseNow();
    }
}
}  // namespace
