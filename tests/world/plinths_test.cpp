// Tests plinths and wonders: how the player builds and improves them, and when they ask for the player's attention.
#include <gtest/gtest.h>
#include "engine/ui/graphic.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"
#include "views/open_question.h"
#include "views/view_definition.h"
#include "world/garden/obstacles.h"
#include "world/wonders/making_life.h"
#include "world/wonders/upgradeable.h"
#include "world/worked_island.h"

namespace {
using enum PieceType::Id;
struct Plinths : WorkedIsland {};
}  // namespace

TEST_F(Plinths, TakeFourPiecesOfTheHighestLevelAndBecomeWonders) {
    const auto free = [&] { return field->Logic().GetComponent<EmptyCellsFinderComponent>(); };
    cell = free()->Find2x2Area({20, 13, 1})->front();
    const auto plinth = field->Put(AMFake, cell.X, cell.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*plinth, cell);
    Pass(0.5);
    const auto feed = [&](int type) {
        const auto to = cell, at = free()->FindNear({20, 13, 1}, 1).at(0);
        const auto house = field->Put(type, at.X, at.Y);
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*house, at);
        Pass(0.5);
        field->hand->Drag(at, to);
        Pass(1.5);
        return field->Logic().GetPieceAt(at) == nullptr;
    };
    const auto houses_seen = [&] {
        const auto places = There()->ActorView()->Owner()->Find("View/plinth")->Children();
        return std::ranges::count_if(places, [](auto& place) { return place->Find("taken")->IsOn(); });
    };
    for (int level = 1; level < 5; ++level) {
        EXPECT_EQ(State(), BuildingState::Default);
        ASSERT_TRUE(feed(A8)) << field->Picture();
        EXPECT_EQ(There()->GetComponent<UpgradeablePieceComponent>()->Level(), level);
        if (level == 2) Away(10);
        EXPECT_EQ(houses_seen(), level);
    }
    EXPECT_EQ(State(), BuildingState::Waiting) << "it asks for a builder";
    There()->GetComponent<PieceStateComponent>()->Work();
    Away(GetPieceDef(AM)->Delay);
    Pass(2);
    ASSERT_EQ(There()->PieceType(), AM);
    EXPECT_TRUE(feed(A1));
    EXPECT_EQ(There()->GetComponent<UpgradeablePieceComponent>()->Points(), 1);
}

TEST_F(Plinths, ACompletePlinthDoesntCloseTheBubbleOfAnotherSite) {
    const auto at = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto plinth = field->Put(AMFake, at.X, at.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*plinth, at);
    const auto levels = plinth->GetComponent<UpgradeablePieceComponent>();
    Put(A5Fake);
    ASSERT_EQ(State(), BuildingState::Waiting);
    levels->AddPoints(levels->GetMaxLevel(), true);
    Pass(1.5);
    EXPECT_EQ(State(), BuildingState::Waiting) << "she reads it";
    EXPECT_EQ(plinth->GetComponent<PieceStateComponent>()->State(), BuildingState::Warning);
}

TEST_F(Plinths, ATapSendsAPieceOfTheHighestLevelToItsPlinth) {
    const auto block = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1});
    const auto plinth = field->Put(AMFake, block->front().X, block->front().Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*plinth, block->front());
    const auto levels = plinth->GetComponent<UpgradeablePieceComponent>();
    Put(A7);
    Tap();
    EXPECT_EQ(There()->PieceType(), A7) << "not fine enough";
    for (int house = 1; house <= levels->GetMaxLevel(); ++house) {
        Put(A8);
        field->hand->Tap(cell);
        // A second tap, while the piece is still on its way to the plinth.
        field->hand->Tap(cell);
        Pass(1.5);
        EXPECT_FALSE(There());
        EXPECT_EQ(levels->Level(), house);
    }
    const auto asks_for_a_tap = [&] {
        float size = 1;
        for (int i = 0; i < 80; ++i, Pass(0.05))
            size = std::max(size, There()->ActorView()->Owner()->Find("View/body")->Scale().x);
        return size > 1;
    };
    Put(A8);
    Tap();
    EXPECT_EQ(There()->PieceType(), A8) << "there is no room for it";
    EXPECT_FALSE(asks_for_a_tap());
    // The wonder isn't in the Book of Things yet, and no builder works on it, so trees drop their usual pieces.
    GameDataService::Current()->Add<CodexDataManager>();
    GameData<ObstaclesDataManager>()->Reload();
    const auto drops = [] { return GameData<ObstaclesDataManager>()->GetStep(OB1_A, 0)->PieceWeights.front(); };
    EXPECT_FALSE(drops().IsAlternative);
    EXPECT_TRUE(plinth->GetComponent<PieceStateComponent>()->Work());
    EXPECT_TRUE(drops().IsAlternative) << "its trees know that nobody needs so much of it now";
    plinth->GetComponent<PieceStateComponent>()->Timer()->Subtract(GetPieceDef(AM)->Delay);
    Pass(2);
    EXPECT_TRUE(asks_for_a_tap()) << "the wonder takes it";
}

TEST_F(Plinths, AFullyImprovedWonderStillTakesPiecesOfTheHighestLevel) {
    const auto at = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto wonder = field->Put(AM, at.X, at.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*wonder, at);
    wonder->GetComponent<UpgradeablePieceComponent>()->AddPoints(100000, false);
    Put(A6);
    field->hand->Drag(cell, at);
    Pass(1.5);
    EXPECT_EQ(Count(A6), 1) << "others are still of use";
    Put(A8);
    Tap();
    ASSERT_EQ(There()->PieceType(), A8) << "a tap would only lose it";
    field->hand->Drag(cell, at);
    Pass(1.5);
    EXPECT_FALSE(There()) << field->Picture();
}

TEST_F(Plinths, WondersGiveChestsOfAChainWhoseWonderIsMissing) {
    const auto book = GameDataService::Current()->Add<CodexDataManager>();
    for (const int found : {A1, AM, B1, BM, C1, CM, D1, DM, E1}) book->UnlockPiece(found, false);
    const auto at = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto wonder = field->Put(DM, at.X, at.Y);
    // The table of this wonder has only chests of the chains B, C and D.
    EXPECT_EQ(wonder->GetComponent<MakingLifeComponent>()->GetRewards(), (RewardsStoreComponent::Pieces{{CH1_E, 4}}));
    const auto shown = MakingLifeComponent::PossibleRewards(GetPieceDef(DM)->MakingDef.front());
    EXPECT_EQ(shown, (RewardsStoreComponent::Pieces{{CH1_E, 100}})) << "the windows show only what it gives";
}

TEST_F(Plinths, TheStarsOfAWonderFillOnlyWhenTheNewPieceArrives) {
    const auto at = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto wonder = field->Put(AM, at.X, at.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*wonder, at);
    const auto filled = [&](const char* part = "fill") {
        float sum = 0;
        const auto stars = ViewDefinitionComponent::Of(*wonder).GetView<UIBoardView>(ViewType::UpgradeableProgress);
        for (const auto& star : stars->GetViewTransform().Owner()->Children())
            sum += star->Find(part)->Get<Image>()->FillAmount();
        return sum;
    };
    Put(A8);
    Pass(1);
    const float before = filled();
    field->hand->Tap(cell);
    Pass(0.4);
    ASSERT_FALSE(There());
    EXPECT_EQ(filled(), before);
    EXPECT_GT(filled("next"), 0) << "what the house will bring shines through";
    Pass(1);
    EXPECT_GT(filled(), before);
}

TEST_F(Plinths, TheNextStarOfAWonderDoesntHideTheOneThatThePlayerHasJustReached) {
    const auto at = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto wonder = field->Put(AM, at.X, at.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*wonder, at);
    const auto upgrades = wonder->GetComponent<UpgradeablePieceComponent>();
    upgrades->AddPoints(upgrades->GetNextLevelPoints(0) - 1, true);
    Pass(3);
    const auto view = ViewDefinitionComponent::Of(*wonder).GetView<UIBoardView>(ViewType::UpgradeableProgress);
    const auto& stars = view->GetViewTransform().Owner()->Children();
    const auto fill = [&](std::size_t star) { return stars.at(star)->Find("fill")->Get<Image>()->FillAmount(); };
    upgrades->AddPoints(upgrades->GetNextLevelPoints(1) / 2, true);
    ASSERT_EQ(upgrades->Level(), 1);
    Pass(1);
    EXPECT_GT(stars.at(1)->Scale().x, 1.5F);
    EXPECT_FLOAT_EQ(stars.at(2)->Scale().x, 1);
    EXPECT_EQ(fill(2), 0);
    Pass(2);
    EXPECT_FLOAT_EQ(stars.at(1)->Scale().x, 1);
    EXPECT_EQ(fill(1), 1);
    EXPECT_GT(fill(2), 0.4F);
}

TEST_F(Plinths, WondersOpenTheirBubbleAfterTheirRestUnlessOneIsOpen) {
    cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto wonder = field->Put(AM, cell.X, cell.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*wonder, cell);
    const auto rest = wonder->GetComponent<WorkplaceLifeComponent>()->TimerCooldown;
    rest->Delay = 10;
    rest->Start();
    const auto asks = [&] {
        const auto shown = ViewDefinitionComponent::Of(*wonder).GetView<UIBoardView>(ViewType::ObstacleBubble);
        return shown && shown->IsShow();
    };
    Put(A5Fake);  // The site's bubble asks for a builder.
    Pass(11);
    EXPECT_FALSE(asks());
    EXPECT_TRUE(field->board->GetComponent<OpenQuestion>()->Close()) << "she reads another question";
    rest->Start();
    Pass(9);
    EXPECT_FALSE(asks());
    Pass(2);
    EXPECT_TRUE(asks());
}

TEST_F(Plinths, ImprovingAWonderShortensItsCurrentRest) {
    cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    field->Put(AM, cell.X, cell.Y);
    const auto rest = [&] { return There()->GetComponent<WorkplaceLifeComponent>()->TimerCooldown; };
    const auto grow = [&] {
        const auto levels = There()->GetComponent<UpgradeablePieceComponent>();
        levels->AddPoints(levels->GetNextLevelPoints(levels->Level()), false);
    };
    rest()->Start();
    const double before = rest()->SecondsLeft();
    grow();
    const double left = rest()->SecondsLeft();
    EXPECT_LT(left, before);
    Away(0);
    EXPECT_NEAR(rest()->SecondsLeft(), left, 2) << "as after the next start";
    Away(static_cast<int>(left) - 60);
    EXPECT_TRUE(rest()->IsStarted);
    grow();
    Pass(1);
    EXPECT_FALSE(rest()->IsStarted) << "it has rested enough";
}
