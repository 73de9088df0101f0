// Tests the lessons that lead the player to windows of the main screen.
#include "app/start_graph.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "economy/currency_helper.h"
#include "progress/codex.h"
#include "trade/customer.h"
#include "trade/market.h"
#include "tutorial/hints/pointers.h"
#include "tutorial/main_screen.h"
#include "tutorial/taught_island.h"
#include "windows/quests/quest_window.h"
#include "world/rewards_store.h"

namespace {
struct WindowLessons : TaughtIsland {};
const BoardPosition kSomewhere{21, 13, 1};
}  // namespace

TEST_F(WindowLessons, OpeningTheDailyTasksUnlocksTheBoard) {
    Begin(14);
    EXPECT_TRUE(IsLocked(kSomewhere));
    Visit("DailyQuestWindow");
    EXPECT_FALSE(IsLocked(kSomewhere));
    EXPECT_FALSE(IsOver(14)) << "until a reward is taken";
    Kill();
    Pass(3);
    EXPECT_FALSE(IsLocked(kSomewhere)) << "she has seen it";
    const auto task = GameData<QuestsDataManager>()->DailyQuest()->ActiveTasks().front();
    task->State = QuestState::Completed;
    task->SetClaimedState();
    Pass(1);
    EXPECT_TRUE(IsOver(14));
}

TEST_F(WindowLessons, TheDailyTasksLessonContinuesWithTheTasksOfANewDay) {
    Begin(14);
    Visit("DailyQuestWindow");
    const auto quests = GameData<QuestsDataManager>();
    const auto done = [&] { return quests->DailyQuest()->ActiveTasks().front(); };
    const auto reward = RewardsOf(*done()).at(0);
    const int owned = CurrencyHelper::Balance(reward.Currency);
    done()->State = QuestState::Completed;
    quests->StartNewDailyQuest();
    Pass(3);
    EXPECT_EQ(CurrencyHelper::Balance(reward.Currency), owned + reward.Amount);
    EXPECT_FALSE(IsLocked(kSomewhere));
    EXPECT_FALSE(IsOver(14));
    done()->State = QuestState::Completed;
    done()->SetClaimedState();
    Pass(1);
    EXPECT_TRUE(IsOver(14));
}

// Newer quests push the card of the market's quest out of the list, but the market opens only after a tap on this card.
TEST_F(WindowLessons, TheMarketQuestCanBeTappedDespiteNewerQuests) {
    Begin(8);
    GameData<QuestsDataManager>()->StartQuests(
        {"7_CreatePiece_PR_A5", "503_ClearFog_5", "505_CreatePiece_NPC_B", "L6_HitTree"});
    Pass(2);
    auto* card = UIService::Current()->GetShowed("MainWindow")->Owner()->Find("#quest_21_OpenChest");
    ASSERT_TRUE(card);
    const auto* hit = Touch::Hit(Touch::CameraOf(*card)->ToScreen(card->box->InWorld({0.5F, 0.5F}).Flat()));
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Owner()->GetAbove<Button>(), card->Get<Button>());
}

TEST_F(WindowLessons, TheMarketLessonEndsAfterTakingTheFreeParcel) {
    Begin(8);
    EXPECT_TRUE(IsLocked(kSomewhere));
    Visit("QuestWindow");
    EXPECT_FALSE(IsOver(8));
    // The player takes the free parcel and stays in the window for a while.
    UIService::Current()->ShowWindow("MarketWindow");
    EXPECT_FALSE(IsLocked(kSomewhere)) << "it needs a place";
    for (const auto& slot : GameData<MarketDataManager>()->Items())
        if (slot->State() == MarketItemState::Free) slot->Take();
    Pass(1);
    EXPECT_FALSE(IsOver(8));
    UIService::Current()->CloseWindow("MarketWindow");
    Pass(2);
    EXPECT_TRUE(IsOver(8));
    EXPECT_FALSE(IsLocked(kSomewhere));
}

// An arrow points at the ripe bed, then at one of the strawberries on the board, until the player has enough of them.
TEST_F(WindowLessons, TheFirstOrderLessonPointsAtTheFruitThatIsMissing) {
    const BoardPosition bed{22, 11, 1};
    Begin(6, {{PieceType::A2, {{20, 14, 1}}}});
    EXPECT_TRUE(HintArrowView::Of(*At(bed)));
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    Kill();
    Pass(2);
    EXPECT_TRUE(HintArrowView::Of(*At(bed)));
    CurrencyHelper::Grant({{"PR_C5", 3}});
    Pass(1);
    EXPECT_FALSE(HintArrowView::Of(*At(bed)));
    Begin(6);
    const BoardPosition cells[] = {{19, 12, 1}, {21, 13, 1}};
    const auto points = [&](BoardPosition at) { return At(at) && HintArrowView::Of(*At(at)); };
    EXPECT_NE(points(cells[0]), points(cells[1]));
    CurrencyHelper::Grant({{"PR_C5", 3}});
    Pass(1);
    EXPECT_FALSE(points(cells[0]) || points(cells[1]));
    EXPECT_FALSE(IsOver(6));
}

// The player may have reached level 3 already, and may have unwrapped the dish. The arrows must still point at the bed
// first, and then at the fog that needs the dish.
TEST_F(WindowLessons, TheFirstOrderLessonEndsByPointingAtTheFogThatNeedsTheDish) {
    const BoardPosition bed{22, 11, 1}, dish{21, 13, 1};
    auto island = LessonIsland::Of(6);
    island.pieces = {{PieceType::RC_I, {dish}}};
    island.level = 3;
    island.Open();
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::RC_I);
    Pass(2);
    EXPECT_TRUE(HintArrowView::Of(*At(bed)));
    CurrencyHelper::Grant({{"PR_C5", 3}});
    const auto points_at_fog = [] { return HintArrowView::Latest() && !PointedAt(); };
    auto& camera = *Board().BoardDef()->ViewCamera;
    camera.SetPosition(Board().BoardDef()->GetPiecePosition(5, 20).Flat());
    Pass(4);
    ASSERT_TRUE(points_at_fog());
    EXPECT_TRUE(camera.UncoveredArea().Has(camera.ToScreen(HintArrowView::Latest()->Owner()->WorldPosition())));
    for (int taps = 0; taps < 2; ++taps) {
        At(dish)->GetComponent<TouchReactionComponent>()->Touch(dish);
        Pass(2);
    }
    EXPECT_EQ(Count(PieceType::RC_I), 0);
    EXPECT_TRUE(points_at_fog());
    PointAtNextFog();
    Pass(2);
    EXPECT_EQ(Scene::Root().AllBelow<HintArrowView>().size(), 1U);
}

TEST_F(WindowLessons, TheDailyTasksButtonStaysHiddenOnEventIslands) {
    Begin(Lesson::Buttons);
    EXPECT_FALSE(MainScreen::Find(UiLockTutorialItem::Daily)) << "its quest is still to come";
    ReloadScene("event1");
    while (UIService::Current()->IsShown("MainWindow")) Pass(0.05);
    RunUntilOpen();
    EXPECT_TRUE(MainScreen::Find(UiLockTutorialItem::Codex));
    EXPECT_FALSE(MainScreen::Find(UiLockTutorialItem::Daily));
}

TEST_F(WindowLessons, OneHarvestIsEnoughForTheFirstOrder) {
    const std::vector<BoardPosition> beds{{20, 13, 1}, {20, 14, 1}, {20, 15, 1}, {22, 13, 1}, {22, 14, 1}, {22, 15, 1}};
    Begin(6, {{PieceType::PR_C4, beds}});
    for (const auto& bed : beds)  // After this lesson, beds give a random amount of fruit.
        EXPECT_EQ(At(bed)->GetComponent<RewardsStoreComponent>()->Rewards().at(PieceType::PR_C5), 3);
}

// In each window, an arrow points at what the lesson is about.
TEST_F(WindowLessons, ArrowsInEachWindowPointAtWhatTheLessonIsAbout) {
    const auto points = [](const char* window) {
        Pass(1.2);
        const auto shown = UIService::Current()->GetShowed(window);
        return shown && shown->Hints().IsPointing();
    };
    const auto quests = [] { return GameData<QuestsDataManager>(); };
    Begin(14);
    UIService::Current()->ShowWindow("DailyQuestWindow");
    EXPECT_FALSE(points("DailyQuestWindow")) << "nothing is done yet";
    UIService::Current()->CloseWindow("DailyQuestWindow");
    Pass(1);
    quests()->DailyQuest()->ActiveTasks().front()->State = QuestState::Completed;
    UIService::Current()->ShowWindow("DailyQuestWindow");
    EXPECT_TRUE(points("DailyQuestWindow"));

    Begin(8);
    quests()->StartQuests({"32_CreatePiece_A3"});
    for (const auto& quest : std::vector(quests()->ActiveQuests())) {
        UIService::Current()->ShowWindow(QuestWindowModel{quest});
        const bool taught = quest->Id == "21_OpenChest";
        EXPECT_EQ(points("QuestWindow"), taught) << quest->Id;
        const auto window = UIService::Current()->GetShowed("QuestWindow");
        EXPECT_EQ(window->Owner()->Find("panel/content/find")->IsActive(), taught) << "no other leads on now";
        UIService::Current()->CloseWindow("QuestWindow");
        Pass(1);
    }
    Begin(6);
    GameData<CodexDataManager>()->UnlockPiece(PieceType::PR_C4, false);
    // The islander orders now.
    CustomerComponent::Of(PieceType::NPC_A)->Cooldown->Complete();
    UIService::Current()->ShowWindow("OrdersWindow");
    EXPECT_FALSE(points("OrdersWindow")) << "strawberries are missing";
    CurrencyHelper::Grant({{"PR_C5", 3}});
    EXPECT_TRUE(points("OrdersWindow"));
    CurrencyHelper::Spend({"PR_C5", 1});
    EXPECT_FALSE(points("OrdersWindow"));

    for (const int lesson : {10, 11}) {
        Begin(lesson);
        UIService::Current()->ShowWindow("EnergyShopWindow");
        EXPECT_TRUE(points("EnergyShopWindow")) << lesson;
    }
}
