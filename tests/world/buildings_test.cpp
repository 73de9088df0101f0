// Tests building sites, builders and red-caps over hours of play, also when the game is closed in between.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "core/event_games.h"
#include "core/local_notifications.h"
#include "merge/group_actions.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"
#include "render/piece_board_element_view.h"
#include "support/opened_game.h"
#include "views/board_timer_view.h"
#include "views/bubble_view.h"
#include "views/cell_hints.h"
#include "views/view_definition.h"
#include "world/buildings/helper.h"
#include "world/buildings/parts.h"
#include "world/worked_island.h"

namespace {
using enum PieceType::Id;
struct Buildings : WorkedIsland {
    Cells PutThree(int type) {
        Cells cells;
        for (int i = 0; i < 3; ++i) {
            Put(type);
            cells.push_back(cell);
        }
        return cells;
    }
    void Merge(const Cells& cells) {
        const auto merges = field->Logic().GetComponent<MatchActionBuilderComponent>();
        const int type = field->TypeAt(cells[0].X, cells[0].Y);
        field->board->ActionExecutor()->AddAction(merges->GetMatchAction(cells, type, cell));
    }
};
}  // namespace

TEST_F(Buildings, SitesWaitForABuilderAndBecomeHouses) {
    Put(A5Fake);
    EXPECT_EQ(State(), BuildingState::Waiting);
    Tap();
    EXPECT_EQ(State(), BuildingState::Warning) << "its bubble was closed";
    Away(60);
    EXPECT_EQ(State(), BuildingState::Warning);
    Tap();
    EXPECT_EQ(State(), BuildingState::Waiting);

    There()->GetComponent<PieceStateComponent>()->Work();
    EXPECT_TRUE(IsWorked());
    EXPECT_EQ(Workers(), 1);
    const int seconds = GetPieceDef(A5)->Delay;
    Pass(seconds / 2.0);
    Away(1);
    EXPECT_EQ(State(), BuildingState::InProgress);
    const auto to = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear(cell, 1).at(0);
    field->hand->Drag(cell, to);
    Pass(1);
    cell = to;
    EXPECT_TRUE(IsWorked()) << "he went with his site";
    int used = 0;
    field->board->Events().On<WorkerUsed>().Connect(Always{[&] { ++used; }});
    Pass(seconds);
    EXPECT_EQ(used, 1) << "quests count it";
    EXPECT_EQ(There()->PieceType(), A5);
    EXPECT_EQ(Workers(), 2);
}

TEST_F(Buildings, TheTimerContinuesAfterASiteReturnsFromADrag) {
    const auto site = Put(A8Fake)->GetComponent<PieceStateComponent>();
    site->Work();
    const auto at = cell;
    Put(B1);
    auto& hand = *field->hand;
    // The second piece is dropped while the site is still returning to its cell.
    for (const auto& lifted : {at, cell}) {
        hand.Down(hand.Middle(lifted));
        hand.Move(hand.Middle(lifted) + Vec2{0.3F, 0});
        hand.Up();
        Pass(0.05);
    }
    Pass(1);
    EXPECT_FALSE(site->Timer()->IsPaused);
}

TEST_F(Buildings, ABuilderStaysWithTheSiteWhenTwoSitesSwapPlaces) {
    const auto from = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto to = from.Right();
    for (const auto& at : {from, to}) {
        const auto site = field->Put(A8Fake, at.X, at.Y);
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*site, at);
        site->GetComponent<PieceStateComponent>()->Work(at == from ? PieceStateComponent::kSendWorker : 1);
    }
    Pass(2);
    field->hand->Drag(from, to);
    Pass(1);
    EXPECT_TRUE(Workers::Check(to));
    EXPECT_FALSE(Workers::Check(from));
}

TEST_F(Buildings, AHouseTouchedDuringItsMergeCanBeDraggedAfterwards) {
    const auto cells = PutThree(A2);
    Merge(cells);
    Pass(0.1);
    auto& hand = *field->hand;
    hand.Down(hand.Middle(cell));
    for (int i = 0; i < 30; ++i) {
        hand.Move(hand.Middle(cell));
        Pass(0.05);
    }
    hand.Move(hand.Middle(cells[0]) - Hand::kAboveFinger);
    Pass(0.05);
    hand.Up();
    Pass(1);
    EXPECT_EQ(field->TypeAt(cells[0].X, cells[0].Y), A3);
}

TEST_F(Buildings, SitesThatNeedOnlySecondsAreNeverShown) {
    const auto cells = PutThree(A2);
    std::vector<int> seen;
    field->board->Events().On<PieceViewAdded>().Connect(
        Always{[&seen](const PieceViewAdded& view) { seen.push_back(view.PieceType); }});
    Merge(cells);
    Pass(1.2);
    EXPECT_EQ(seen, std::vector<int>{A3});

    cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 1).at(0);
    field->Put(A3Fake, cell.X, cell.Y);
    const auto left = field->SaveAndLoad();
    Away(0);
    EXPECT_EQ(There()->PieceType(), A3) << "also when the game was left at that moment";
    field.reset();
    OpenGame(left);
    EXPECT_TRUE(GameData<CodexDataManager>()->IsPieceUnlocked(A3)) << "and she has made it";
    EndGame();
}

TEST_F(Buildings, SitesFinishWhileTheGameIsClosed) {
    Put(A5Fake)->GetComponent<PieceStateComponent>()->Work();
    Away(100000);
    Pass(1);
    EXPECT_EQ(There()->PieceType(), A5);
    EXPECT_EQ(Workers(), 2);
}

TEST_F(Buildings, NothingIsBuiltWithoutABuilderOrAfterCancelling) {
    CurrencyHelper::Spend({"Worker", 2});
    const auto site = Put(A5Fake)->GetComponent<PieceStateComponent>();
    site->Work();
    Pass(0.5);
    EXPECT_EQ(State(), BuildingState::Warning);
    CurrencyHelper::Grant({{"Worker", 2}, {"Energy", 10}});
    int used = 0;
    field->board->Events().On<WorkerUsed>().Connect(Always{[&] { ++used; }});
    site->Work();
    site->Cancel();
    Pass(100);
    EXPECT_EQ(State(), BuildingState::Warning);
    const auto tree = Put(OB3_A)->GetComponent<WorkplaceLifeComponent>();
    ASSERT_TRUE(tree->Work(false));
    tree->Cancel();
    EXPECT_EQ(Workers(), 2);
    EXPECT_EQ(used, 0) << "no quest takes that for work";
}

TEST_F(Buildings, RedCapsFinishBuildingsUntilTheirTimeIsUsedUp) {
    const auto helper = [&](BoardPosition at) {
        return field->Logic().GetPieceAt(at)->GetComponent<BaseWorkerPieceBoardObserver>();
    };
    Put(Boost_WR);
    auto at = cell;
    const int hour = helper(at)->Delay(), work = GetPieceDef(A8)->Delay;
    Put(B1);
    EXPECT_FALSE(helper(at)->Use(cell, true)) << "no building";
    int left = hour;
    for (; left >= work; left -= work) {
        ASSERT_EQ(helper(at)->Delay(), left);
        Put(A8Fake);
        field->hand->Drag(at, cell);
        Away(0);
        EXPECT_EQ(There()->PieceType(), A8) << field->Picture();
        EXPECT_EQ(Workers(), 2) << "no builder was needed";
        if (left == work) break;
        ASSERT_EQ(Count(Boost_WR), 1);
        at = field->CellsOf(Boost_WR).at(0);
    }
    EXPECT_EQ(Count(Boost_WR), 0);
    EXPECT_EQ(Count(Boost_WR1), 1) << field->Picture();
}

TEST_F(Buildings, ASiteWithoutABuilderShowsThatARedCapCouldFinishIt) {
    CurrencyHelper::Spend({"Worker", 2});
    Put(A8Fake);
    Tap();
    const auto site = There();
    const auto shown = [&](ViewType mark) {
        const auto view = ViewDefinitionComponent::Of(*site).GetView<UIBoardView>(mark);
        return view && view->IsShow();
    };
    EXPECT_FALSE(shown(ViewType::Warning) || shown(ViewType::WarningWorker)) << "nobody can go there";
    Put(Boost_WR);
    EXPECT_TRUE(shown(ViewType::WarningWorker)) << "he has just come";
    EXPECT_FALSE(shown(ViewType::Warning));
}

TEST_F(Buildings, RedCapsFinishARunningSiteButNotAPausedOne) {
    Put(A8Fake);
    const auto site = There()->GetComponent<PieceStateComponent>();
    const auto at = cell;
    Put(Boost_WR);
    const auto helper = There()->GetComponent<BaseWorkerPieceBoardObserver>();
    site->Work();
    Pass(10);
    const double left = site->Timer()->SecondsLeft();
    site->Timer()->IsPaused = true;
    EXPECT_FALSE(helper->Use(at, true)) << "it rests";
    site->Timer()->IsPaused = false;
    EXPECT_TRUE(helper->Use(at, true));
    EXPECT_NEAR(helper->Delay(), GetPieceDef(Boost_WR)->Delay - left, 1) << "it had begun";
    Pass(3);
    EXPECT_EQ(field->Logic().GetPieceAt(at)->PieceType(), A8);
    EXPECT_EQ(Workers(), 2);
    EXPECT_FALSE(field->Logic().IsLockedCell(at));
}

TEST_F(Buildings, RedCapsReturnIfThePlayerCantPayForTheMineRepair) {
    CurrencyHelper::Spend({"Coins", CurrencyHelper::Balance("Coins")});
    const auto mine = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto rubble = field->Put(MN_A2Fake, mine.X, mine.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*rubble, mine);
    Pass(0.5);
    for (int i = 0; i < 2; ++i) {  // The second red-cap starts in another cell.
        const auto helper = Put(Boost_WR);
        for (const auto& to : rubble->Footprint()) {
            field->hand->Drag(cell, to);
            Pass(1);
            EXPECT_EQ(helper->CachedPosition(), cell) << to.ToString();
            EXPECT_FALSE(helper->ActorView()->IsOutOfPlace());
            EXPECT_EQ(rubble->CachedPosition(), mine);
        }
    }
}

TEST_F(Buildings, SitesFromAClearedFogShowAMarkButNoBubble) {
    const auto cells = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 2);
    const auto group = New<CreateGroupPieces>();
    group->Pieces = {{cells[0], A5Fake}, {cells[1], B5Fake}};
    field->board->ActionExecutor()->PerformAction(group);
    for (const auto& at : cells)
        EXPECT_EQ(field->Logic().GetPieceAt(at)->GetComponent<PieceStateComponent>()->State(), BuildingState::Warning);
}

TEST_F(Buildings, AnOpenBubbleShowsThatAnEventShortensTheBuildingTime) {
    struct Events : IEventGames {
        bool IsInProgress(EventGameType) const override { return false; }
        const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
    };
    EventGamesService::SetManager(New<Events>());
    Put(A8Fake);
    const auto question = ViewDefinitionComponent::Of(*There()).GetView<BubbleView>(ViewType::BuildingBubble);
    ASSERT_TRUE(question && question->IsShow());
    for (const float part : {0.5F, 0.F}) {
        EventGamesService::Current()->Rules.BuildingTimeCut = part;
        EventGamesService::Current()->OnRulesChanged();
        EXPECT_EQ(question->Owner()->Find("canvas/#panel/time/goModifier")->IsActive(), part > 0);
    }
    EventGamesService::SetManager(nullptr);
}

TEST_F(Buildings, TheBuilderReturnsIfNothingCanBeBuiltFromFourParts) {
    auto& parts = *field->Logic().GetComponent<PartPiecesLogicComponent>();
    const auto four = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 4);
    for (const auto& at : four) field->Put(A8, at.X, at.Y);
    parts.Add({A8, four});
    const auto question = [&] {
        const auto piece = field->Logic().GetPieceAt(four[2]);
        const auto bubble = ViewDefinitionComponent::Of(*piece).GetView<BubbleView>(ViewType::BuildingBubble);
        return bubble && bubble->IsShow() ? bubble : nullptr;
    };
    ASSERT_TRUE(question());
    question()->OnClick();
    EXPECT_EQ(Workers(), 2);
    EXPECT_EQ(Count(A8), 4);
    parts.Remove(four[0]);
    EXPECT_FALSE(question());
    EXPECT_TRUE(parts.GetAllPositions().empty());
}

TEST_F(Buildings, PartsShowWhereTheyFitAndAskForABuilderWhenComplete) {
    const auto table = std::make_shared<MatchDefinitionComponent::Table>();
    (*table)[A8] = {AMFake, -1, 4, false, {}};
    (*table)[AMFake] = {-1, A8, -1, false, {{1, 1}, {1, 1}}};
    auto& logic = field->Logic();
    logic.Remove<MatchDefinitionComponent>();
    logic.RegisterComponent(New<MatchDefinitionComponent>(table));
    const auto& parts = *logic.GetComponent<PartPiecesLogicComponent>();
    auto& places = *logic.GetComponent<CellHintsComponent>();
    const auto square = *logic.GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1});
    const auto put = [&](BoardPosition at) {
        const auto part = PartPieceBuilder().Build(A8, *field->board);
        EXPECT_TRUE(logic.AddPieceToBoard(at.X, at.Y, part));
        return part;
    };
    const auto corner = square.front();
    put(corner);
    put(corner.TopRight());
    const auto far = logic.GetComponent<EmptyCellsFinderComponent>()->FindNear({26, 16, 1}, 1).at(0);
    const auto third = put(far);
    auto& renderer = *field->board->GetComponent<BoardRenderer>();
    const auto view = renderer.CreateBoardElement<PieceBoardElementView>("part");
    view->Init(renderer, *third);
    view->OnDragStart(far, {});
    EXPECT_THAT(places.Cells(), testing::UnorderedElementsAreArray(square)) << "both that lie there are part of it";
    view->OnDragEnd(far, {});
    EXPECT_TRUE(places.Cells().empty());
    EXPECT_TRUE(parts.GetAllPositions().empty());

    const auto orb = logic.GetComponent<EmptyCellsFinderComponent>()->FindNear({17, 14, 1}, 1).at(0);
    GameDataService::Current()->Add<CodexDataManager>()->OnPieceBuilded(A8);
    EXPECT_FALSE(places.OnDragStartBoost(orb)) << "two are missing";
    put(corner.Up());
    EXPECT_TRUE(places.OnDragStartBoost(orb)) << "it would be the fourth";
    EXPECT_THAT(places.Cells(), testing::UnorderedElementsAreArray(square));
    places.OnDragEnd();
    const auto last = corner.Right();
    const auto fourth = field->Put(Boost_CR, last.X, last.Y);
    fourth->GetComponent<PartPieceBoardObserver>()->AddBubble(last, *fourth);
    EXPECT_THAT(parts.GetAllPositions(), testing::UnorderedElementsAreArray(square)) << "and it is";
    logic.RemovePieceAt(last);
    EXPECT_TRUE(parts.GetAllPositions().empty());
    put(last);
    EXPECT_THAT(parts.GetAllPositions(), testing::UnorderedElementsAreArray(square));
    // As when the part was lifted, and then dropped where it can't land.
    logic.GetComponent<PartPiecesLogicComponent>()->Remove(last);
    field->board->ActionExecutor()->AddAction(NewDrop(last, {-1, 5, 1}));
    Pass(2);
    EXPECT_THAT(parts.GetAllPositions(), testing::UnorderedElementsAreArray(square)) << "back home it asks again";
    view->OnDragStart(far, {});
    EXPECT_TRUE(places.Cells().empty()) << "that one is whole";
    renderer.DestroyElement(*view);
}

TEST_F(Buildings, ATimerThatChangesWhilePulsingReturnsToItsSize) {
    Put(A5Fake)->GetComponent<PieceStateComponent>()->Work();
    Pass(0.5);
    const auto clock = ViewDefinitionComponent::Of(*There()).GetView<BoardTimerView>(ViewType::BoardTimer);
    const auto* face = clock->Owner()->Find("canvas/#panel/timerTransform");
    clock->Attention();
    Pass(0.2);
    EXPECT_GT(face->Scale().x, 1.1F);
    clock->SetState(BoardTimerView::State::Select, 0.2);
    Pass(2);
    EXPECT_EQ(face->Scale().x, 1);
}

TEST_F(Buildings, LocalNotificationsExistOnlyForRunningWork) {
    LocalNotificationsService::SetManager(New<LocalNotifications>());
    const auto running = [] { return LocalNotificationsService::Current()->Running(); };
    const auto first = Put(A5Fake)->GetComponent<PieceStateComponent>();
    first->Work();
    Put(OB3_A);
    ASSERT_EQ(running().size(), 1U) << "nobody works at the tree";
    EXPECT_EQ(running()[0].Type, NotifyType::BuildPieceComplete);
    const auto end = first->Timer()->CompleteTime;
    first->Timer()->Subtract(1);
    ASSERT_EQ(running().size(), 1U) << "it stands still for a moment only";
    EXPECT_EQ(running()[0].Timer->GetCompleteTime(), end - TimeSpan::Of(1));
    There()->GetComponent<WorkplaceLifeComponent>()->Work(false);
    EXPECT_EQ(running().size(), 2U);
    Away(0);
    EXPECT_EQ(running().size(), 2U) << "those of before have gone";
    Pass(100);
    EXPECT_TRUE(running().empty());

    const std::pair<int, NotifyType> kOwnWords[]{{E1_A5Fake, NotifyType::UnicornPieceBuildComplete},
                                                 {E2_A5Fake, NotifyType::FluffyPieceBuildComplete},
                                                 {E3_A5Fake, NotifyType::PhoenixPieceBuildComplete}};
    for (const auto& [site, notice] : kOwnWords) {
        const auto timer = Put(site)->GetComponent<PieceStateComponent>()->Timer();
        timer->Delay = 100;
        timer->Start();
        ASSERT_EQ(running().size(), 1U);
        EXPECT_EQ(running()[0].Type, notice);
        timer->Stop();
    }
    LocalNotificationsService::SetManager(nullptr);
}
