// Tests the lessons that lock the board until the player has dragged a certain piece. They must never get stuck.
#include "board/board_actions.h"
#include "economy/currency_helper.h"
#include "fields/fog_observer.h"
#include "merge/drops.h"
#include "pieces/touch_reaction.h"
#include "pieces/worker_piece_board_observer.h"
#include "robot/hand.h"
#include "tutorial/taught_island.h"
#include "world/buildings/building.h"
#include "world/sky/air_ship_view.h"
#include "world/sky/air_ships.h"

namespace {
using namespace PieceType;
struct DragLessons : TaughtIsland {
    static void Drop(BoardPosition from, BoardPosition to) {
        Board().ActionExecutor()->AddAction(NewDrop(from, to));
        Pass(3);
    }
};
}  // namespace

TEST_F(DragLessons, TheFirstBedIsMergedInWhicheverDirectionThePlayerDrags) {
    TutorialDataManager::IsEnabled = true;
    BeginGame(nullptr);
    RunUntilOpen(true);
    Pass(4);
    Drop({19, 14, 1}, {19, 12, 1});
    Pass(3);
    UIService::Current()->CloseWindow("QuestStartWindow");
    Pass(3);
    const std::pair<BoardPosition, BoardPosition> reversed_drags[] = {{{21, 14, 1}, {20, 13, 1}},
                                                                      {{22, 14, 1}, {20, 13, 1}},
                                                                      {{19, 11, 1}, {21, 11, 1}},
                                                                      {{18, 11, 1}, {21, 11, 1}},
                                                                      {{18, 12, 1}, {20, 13, 1}}};
    for (const auto& [from, to] : reversed_drags) Drop(from, to);
    EXPECT_EQ(Count(PR_C4), 1);
    EXPECT_TRUE(IsOver(Lesson::Merge3));
}

TEST_F(DragLessons, TheBoardStaysLockedUntilThePlayerHasMergedFive) {
    Begin(9);
    auto& ships = *Board().BoardLogic()->GetComponent<AirShipLogicComponent>();
    ships.Add({{A3, 1}});
    Pass(12);
    const auto ship = ships.FindWithPayload(A3);
    ASSERT_TRUE(ship);
    EXPECT_FALSE(ships.Check(*ship)) << "it would catch the finger that is shown the way";
    EXPECT_TRUE(IsLocked({21, 13, 1}));
    Drop({29, 7, 1}, {29, 8, 1});
    EXPECT_EQ(Count(A2), 2);
    EXPECT_FALSE(IsOver(9));
    GoOn(12);
    EXPECT_TRUE(IsOver(9));
    EXPECT_FALSE(IsLocked({21, 13, 1}));
    EXPECT_TRUE(ships.Check(*ship));
}

// The lesson saves the game when it starts, and then holds saving.
TEST_F(DragLessons, AFogPaidJustBeforeTheLessonIsOpenAfterTheGameWasKilled) {
    auto island = LessonIsland::Of(Lesson::Merge5);
    island.pieces = {};  // The pieces of the lesson are still under the fourth fog.
    island.fogs = 3;
    island.level = 5;
    island.Open();
    Pass(2);
    const auto fog = [](const char* uid) -> Handle<FogObserver> {
        const auto fogs = GameData<FogsDataManager>();
        return dynamic_cast<FogObserver*>(fogs->GetFogObserver(fogs->GetFogPositionByUid(uid).value()).Get());
    };
    fog("Fog 4_1")->Open();
    Board().ActionExecutor()->PerformStep();  // Now the lesson can start.
    const auto paid = fog("Fog 5_1");
    CurrencyHelper::Grant({paid->Def()->Price});
    ASSERT_TRUE(CurrencyHelper::Spend(paid->Def()->Price));
    paid->Filling();
    const auto has_started = [] { return TutorialProgressService::IsUnderWay(Lesson::Merge5); };
    ASSERT_FALSE(has_started());
    for (int i = 0; i < 100 && !has_started(); ++i) {
        Board().GetComponent<TutorialLogicComponent>()->UpdateHard();  // As when another lesson ends.
        Pass(0.05);
    }
    ASSERT_TRUE(has_started());
    Kill();
    EXPECT_TRUE(GameData<FogsDataManager>()->IsFogCleared("Fog 5_1"));
}

TEST_F(DragLessons, QuestsCompleteOnlyAfterTheLessonThatHidesTheirList) {
    Begin(9);
    Pass(6);
    QuestDialogs::IsEnabled = true;
    constexpr auto quest = "7_CreatePiece_PR_A5";
    const auto quests = GameData<QuestsDataManager>();
    quests->StartQuests({quest});
    quests->GetActiveQuestById(quest)->ForceComplete(true);
    Pass(20);
    EXPECT_FALSE(quests->IsQuestCompleted(quest));
    Drop({29, 7, 1}, {29, 8, 1});
    GoOn(30);
    EXPECT_TRUE(quests->IsQuestCompleted(quest));
    QuestDialogs::IsEnabled = false;
}

TEST_F(DragLessons, TheRedCapLessonEndsAfterUsingAndTappingTheRedCap) {
    Begin(15);
    Pass(4);
    EXPECT_FALSE(IsDraggable(*At({16, 9, 1}))) << "they would change places";
    const auto helper = At({16, 8, 1});
    EXPECT_TRUE(helper->GetComponent<BaseWorkerPieceBoardObserver>()->Use({16, 9, 1}, true));
    GoOn(12);
    EXPECT_FALSE(IsOver(15));
    ASSERT_EQ(Count(Boost_WR), 1);
    const auto at = Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(Boost_WR).front();
    EXPECT_TRUE(HintArrowView::Of(*At(at)));
    EXPECT_FALSE(IsDraggable(*At(at))) << "the arrow would be gone";
    EXPECT_TRUE(At(at)->GetComponent<TouchReactionComponent>()->Touch(at));
    Pass(2);
    EXPECT_TRUE(IsOver(15));
    EXPECT_TRUE(IsDraggable(*At(at)));
    EXPECT_FALSE(IsLocked({21, 13, 1}));
}

TEST_F(DragLessons, TheOrbLessonEndsAfterMergingAndUsingAWishingOrb) {
    Begin(12);
    Pass(4);
    EXPECT_TRUE(IsLocked({21, 13, 1}));
    EXPECT_FALSE(IsLocked({20, 8, 1}));
    Drop({18, 9, 1}, {20, 8, 1});
    ASSERT_EQ(Count(Boost_CR), 1);
    EXPECT_FALSE(IsOver(12));
    const BoardPosition orb{20, 8, 1}, hut{19, 10, 1};
    const auto hand = New<ScreenHand>();
    hand->Drag(hut, orb, 5);
    EXPECT_EQ(At(hut)->PieceType(), Boost_CR) << "they change places";
    Pass(5);
    EXPECT_FALSE(IsOver(12));
    hand->Drag(hut, orb, 5);
    Pass(3);
    EXPECT_EQ(Count(A5Fake), 1);
    EXPECT_TRUE(IsOver(12));
    EXPECT_FALSE(IsLocked({21, 13, 1}));
}

TEST_F(DragLessons, TheOrbLessonWorksWhereverThePlayerPutTheOrbBefore) {
    Begin(12, {{Boost_CR, {{19, 10, 1}}}, {A4, {{19, 9, 1}, {20, 10, 1}}}});
    Pass(4);
    Drop({19, 10, 1}, {19, 9, 1});
    Pass(3);
    EXPECT_TRUE(IsOver(12));
}

// The player has used up the pieces that the lesson needs before the lesson could begin.
TEST_F(DragLessons, LessonsEndByThemselvesIfTheirPiecesAreMissing) {
    const struct {
        int lesson;
        Placed there;
    } cases[] = {{9, {{A1, {{29, 7, 1}, {28, 8, 1}}}}},
                 {12, {{Boost_CR3, {{18, 9, 1}}}, {A4, {{19, 10, 1}}}}},
                 {12, {{Boost_CR, {{18, 9, 1}}}}}};
    for (const auto& [lesson, there] : cases) {
        SCOPED_TRACE(lesson);
        Begin(lesson, there);
        Pass(8);
        EXPECT_TRUE(IsOver(lesson));
        EXPECT_FALSE(IsLocked({21, 13, 1}));
    }
}

TEST_F(DragLessons, TheRedCapLessonLocksTheBoardOnlyIfThereIsARedCap) {
    Begin(15, {{B7Fake, {{16, 9, 1}}}});
    Pass(4);
    EXPECT_FALSE(IsLocked({21, 13, 1}));
    Begin(15);
    Pass(4);
    EXPECT_TRUE(IsLocked({21, 13, 1}));
    EXPECT_FALSE(IsLocked({16, 8, 1}));
}

TEST_F(DragLessons, AnArrowPointsAtASiteUntilABuilderWorksThere) {
    Begin(24, {{A4Fake, {{21, 13, 1}}}});
    // The arrow points at the bubble above the site.
    EXPECT_FALSE(Scene::Root().AllBelow<HintArrowView>().empty());
    CurrencyHelper::Grant({{"Worker", 2}});
    At({21, 13, 1})->GetComponent<PieceStateComponent>()->Work();
    Pass(1);
    EXPECT_TRUE(IsOver(24));
    EXPECT_TRUE(Scene::Root().AllBelow<HintArrowView>().empty());
}
