// Tests beds, the toys in their harvests, and crops that retire. Also tests the bubbles above workplaces.
#include <gtest/gtest.h>
#include "core/analytics.h"
#include "core/event_games.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "engine/draw/camera.h"
#include "engine/ui/touch.h"
#include "pieces/matchable_piece.h"
#include "pieces/pieces_data_manager.h"
#include "pieces/touch_reaction.h"
#include "progress/codex.h"
#include "support/texts.h"
#include "views/board_timer_view.h"
#include "views/bubble_view.h"
#include "views/effects.h"
#include "views/view_definition.h"
#include "world/garden/obstacles.h"
#include "world/garden/retirement.h"
#include "world/treasures/toys.h"
#include "world/worked_island.h"

namespace {
using enum PieceType::Id;
struct Beds : WorkedIsland {};
struct Story : ITutorialProgress {
    bool IsCompeted(int) const override { return done; }
    bool IsStarted(int) const override { return done; }
    bool done = false;
};
}  // namespace

TEST_F(Beds, BedsGiveTheirHarvestsAndLieFallow) {
    const auto def = *GetPieceDef(PR_A4)->ReproductionDef;
    Put(PR_A4);
    const auto fruit = PieceType::Parse(def.ReproductionId);
    for (int harvest = 1; harvest <= def.Limit; ++harvest) {
        const auto waiting = There()->GetComponent<RewardsStoreComponent>()->Rewards();
        // The ripe fruit must still be there after a restart.
        if (harvest % 3 == 0) Away(10);
        ASSERT_EQ(There()->GetComponent<RewardsStoreComponent>()->Rewards(), waiting);
        ASSERT_EQ(waiting.contains(OB_PR_A), harvest == def.Limit);
        Tap();
        Pass(1);
        ASSERT_EQ(Count(fruit), waiting.at(fruit)) << "harvest " << harvest << "\n" << field->Picture();
        for (const auto& at : field->CellsOf(fruit)) {  // Makes room for the next harvest.
            field->board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
            field->Logic().RemovePieceAt(at);
        }
        if (harvest == def.Limit) break;
        ASSERT_FALSE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
        if (harvest % 2 == 0) Away(def.Delay);
        else Pass(def.Delay + 1);
    }
    EXPECT_EQ(There()->PieceType(), OB_PR_A);
}

TEST_F(Beds, TheOfferToSkipTheWaitClosesWhenTheFruitIsRipe) {
    Put(PR_A4);
    Tap();
    Pass(1);
    Tap();
    const auto question = ViewDefinitionComponent::Of(*There()).GetView<UIBoardView>(ViewType::HarvestBubble);
    ASSERT_TRUE(question && question->IsShow());
    Pass(GetPieceDef(PR_A4)->ReproductionDef->Delay + 1);
    EXPECT_FALSE(question && question->IsShow());
    EXPECT_TRUE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
}

TEST_F(Beds, AHarvestSpedUpByAnEventStaysOnTimeWhenTheEventEnds) {
    struct Events : IEventGames {
        bool IsInProgress(EventGameType) const override { return false; }
        const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
    };
    EventGamesService::SetManager(New<Events>());
    const auto change = [](float sooner) {
        EventGamesService::Current()->Rules.HarvestTimeCut = sooner;
        EventGamesService::Current()->OnRulesChanged();
    };
    const auto rest = [this] { return There()->GetComponent<WorkplaceLifeComponent>()->TimerCooldown; };
    Put(PR_A4);
    Tap();
    Pass(1);
    change(0.5F);
    const auto end = rest()->CompleteTime;
    change(0);
    EXPECT_EQ(rest()->CompleteTime, end);
    Away(0);
    EXPECT_EQ(rest()->CompleteTime.Unix(), end.Unix());
    Pass((end - DeviceClock::UtcNow()).Seconds() + 1);
    ASSERT_FALSE(rest()->IsStarted);
    Tap();
    Pass(1);
    EXPECT_NEAR(rest()->SecondsLeft(), GetPieceDef(PR_A4)->ReproductionDef->Delay, 2) << "the next one";
    EventGamesService::SetManager(nullptr);
}

TEST_F(Beds, TheBubbleOfARipeBedLetsTouchesThrough) {
    auto* eye = Scene::Add("eye")->Add<Camera>();
    const auto is_covered = [&](int type) {
        const auto bubble = ViewDefinitionComponent::Of(*Put(type)).AddView(ViewType::RewardsBubble);
        bubble->Change(true);
        Pass(1);
        const Vec3 middle = bubble->GetViewTransform().InWorld({0.5F, 0.5F});
        eye->Owner()->SetPosition(middle - Vec3{0, 0, 10});
        return Touch::OverUi(eye->ToScreen(middle.Flat()));
    };
    EXPECT_FALSE(is_covered(PR_A4));
    EXPECT_TRUE(is_covered(OB_PR_A)) << "only its bubble tells that a fallow one was dug over";
}

TEST_F(Beds, FruitInFlightIsGivenExactlyOnceIfTheGameCloses) {
    Put(PR_A4);
    const auto def = *GetPieceDef(PR_A4)->ReproductionDef;
    const auto fruit = PieceType::Parse(def.ReproductionId);
    const int ripe = There()->GetComponent<RewardsStoreComponent>()->Rewards().at(fruit);
    const int before = CurrencyHelper::Balance(def.StepReward.Currency);
    field->hand->Tap(cell);
    Pass(0.1);
    ASSERT_TRUE(There()->GetComponent<RewardsStoreComponent>()->IsScatter());
    Away(0);
    EXPECT_EQ(Count(fruit), ripe);
    EXPECT_FALSE(There()->GetComponent<RewardsStoreComponent>()->IsComplete()) << "the next harvest takes its time";
    EXPECT_EQ(CurrencyHelper::Balance(def.StepReward.Currency), before + def.StepReward.Amount);
    Away(def.Delay);
    EXPECT_TRUE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
}

TEST_F(Beds, CantBeHarvestedBeforeTheTutorialUnlocksOrders) {
    const auto story = New<Story>();
    TutorialProgressService::SetManager(story);
    const auto bed = Put(PR_C4)->GetComponent<RewardsStoreComponent>();
    Tap();
    EXPECT_FALSE(bed->IsComplete());
    EXPECT_TRUE(ViewDefinitionComponent::Of(*There()).GetView<BubbleView>(ViewType::Bubble)->IsShow()) << "it says so";
    Away(10);
    EXPECT_FALSE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
    story->done = true;
    story->OnCompleted(-4);
    EXPECT_TRUE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
    Tap();
    Pass(1);
    EXPECT_GT(Count(PR_C5), 0);
    TutorialProgressService::SetManager(nullptr);
}

TEST_F(Beds, ToysHideInTheHarvestUntilTheirSetIsComplete) {
    auto* codex = GameDataService::Current()->Add<CodexDataManager>();
    TutorialProgressService::SetManager(New<Story>());
    EXPECT_EQ(Toys::Hidden(), None) << "she still learns what fruit is for";
    TutorialProgressService::SetManager(nullptr);
    const int toy = Toys::Hidden(), last = codex->Chains().GetLast(toy);
    ASSERT_TRUE(PieceType::Is(toy, PieceTypeFilter::Extra));
    EXPECT_EQ(Toys::Hidden(), toy);
    TutorialProgressService::SetManager(New<Story>());
    EXPECT_EQ(Toys::Hidden(), toy) << "an older game had begun with them";
    TutorialProgressService::SetManager(nullptr);

    field->board->Add<OutdatedRewardsComponent>();
    const int house = codex->Chains().GetChain(toy).at(4);
    Put(house - 1);
    const auto site = cell;
    Put(PR_A4);
    const auto store = There()->GetComponent<RewardsStoreComponent>();
    store->AddUnique(toy);
    codex->OnPieceBuilded(last);
    EXPECT_EQ(field->TypeAt(site.X, site.Y), house) << "it waits for no builder any more";
    EXPECT_FALSE(store->Rewards().contains(toy));
    const int light = PieceType::Parse(GetPieceDef(toy)->SpawnResources->Currency);
    EXPECT_TRUE(store->Rewards().contains(light)) << "what is left of them is good for something else";
    EXPECT_NE(Toys::Hidden(), toy);
}

TEST_F(Beds, SeedsOfARetiredCropCantMergeAndTurnIntoCoins) {
    const auto before = ObstaclesDataManager::CheckProductionDead;
    static bool retired;
    retired = false;
    ObstaclesDataManager::CheckProductionDead = [](int piece) { return retired && piece / 100 == PR_C1 / 100; };
    int converted = 0;
    Put(PR_C1);
    field->board->Events().On<ProductConverted>().Connect(
        Always{[&](const ProductConverted& event) { converted += event.PieceType == PR_C1; }});
    Tap();
    EXPECT_EQ(There()->PieceType(), PR_C1);
    EXPECT_TRUE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    retired = true;
    GameData<ObstaclesDataManager>()->UpdateSequence();
    EXPECT_FALSE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    Away(10);
    EXPECT_FALSE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    field->board->Events().On<ProductConverted>().Connect(
        Always{[&](const ProductConverted& event) { converted += event.PieceType == PR_C1; }});
    Tap();
    EXPECT_FALSE(field->board->GetComponent<BoardRenderer>()->ViewRoot().AllBelow<ScalePieceAnimationView>().empty())
        << "it goes in a way of its own";
    Pass(1);
    EXPECT_EQ(PieceType::Parse(There()->PieceType()), GetPieceDef(PR_C1)->SpawnResources->Currency);
    EXPECT_EQ(converted, 1);
    Put(PR_C4);
    EXPECT_FALSE(There()->GetComponent<WorkplaceLifeComponent>()) << "nothing grows there";
    ObstaclesDataManager::CheckProductionDead = before;
}

TEST_F(Beds, BedsOfARetiredCropStopGrowingButKeepTheirRipeFruit) {
    const auto before = ObstaclesDataManager::CheckProductionDead;
    static bool retired;
    retired = false;
    ObstaclesDataManager::CheckProductionDead = [](int piece) { return retired && piece / 100 == PR_C1 / 100; };
    const int worth = PieceType::Parse(GetPieceDef(PR_C1)->SpawnResources->Currency);
    const auto chest = Put(CH1_A)->GetComponent<RewardsStoreComponent>();
    chest->InitRewards(RewardsStoreComponent::Pieces{{PR_C1, 2}, {A1, 1}});
    const auto ripe = Put(PR_C4)->GetComponent<RewardsStoreComponent>()->Rewards();
    ASSERT_TRUE(ripe.contains(PR_C5));
    retired = true;
    field->board->ActionExecutor()->AddAction(New<ReplacePRAction>());
    Pass(0.5);
    EXPECT_EQ(There()->PieceType(), PR_C4);
    EXPECT_FALSE(There()->GetComponent<WorkplaceLifeComponent>());
    EXPECT_TRUE(There()->ActorView());
    EXPECT_EQ(There()->GetComponent<RewardsStoreComponent>()->Rewards().at(PR_C5), ripe.at(PR_C5));
    EXPECT_FALSE(chest->Rewards().contains(PR_C1));
    EXPECT_EQ(chest->Rewards().at(worth), 2);
    EXPECT_EQ(chest->Rewards().at(A1), 1);
    ObstaclesDataManager::CheckProductionDead = before;
}

TEST_F(Beds, AQuickSecondTapDoesntCloseTheBubble) {
    for (const auto& [type, kind] : {std::pair{OB1_A, ViewType::ObstacleBubble},
                                     {A8Fake, ViewType::BuildingBubble},
                                     {E1_A4Fake, ViewType::Bubble}}) {
        Put(type);
        const auto tap = [&] { There()->GetComponent<TouchReactionComponent>()->Touch(cell); };
        const auto is_asked = [&] {
            const auto question = ViewDefinitionComponent::Of(*There()).GetView<UIBoardView>(kind);
            return question && question->IsShow();
        };
        Pass(1);
        if (is_asked()) tap();  // Closes the bubble that a building site opens by itself.
        for (const double later : {1.0, 0.0, 0.3}) {
            Pass(later);
            tap();
            EXPECT_TRUE(is_asked()) << PieceType::Parse(type) << " after " << later;
        }
        Pass(1);
        tap();
        EXPECT_FALSE(is_asked()) << PieceType::Parse(type);
    }
}

TEST_F(Beds, ABubbleTextKeepsItsFontSizeWithATimeBelowIt) {
    LoadTexts();
    const auto texts = New<LocalizationManager>(std::vector<std::string>{"English"});
    LocalizationService::SetManager(texts);
    ASSERT_TRUE(texts->SwitchLocalization("English"));
    const auto life = Put(OB10_L)->GetComponent<WorkplaceLifeComponent>();
    life->CompleteSteps(life->HP - 1);
    There()->GetComponent<TouchReactionComponent>()->Touch(cell);
    const auto bubble = ViewDefinitionComponent::Of(*There()).GetView<UIBoardView>(ViewType::ObstacleBubble);
    auto& question = *bubble->Owner()->Find("canvas/#panel/message")->Get<Label>();
    EXPECT_EQ(question.Placed().Lines().size(), 2) << question.Text();
    EXPECT_EQ(question.Size(), question.Wanted());
    LocalizationService::SetManager(nullptr);
}

TEST_F(Beds, SkippingATreesTimerIsReportedToAnalytics) {
    struct Reports : IAnalyticsManager {
        void SendPurchase(std::string_view place, std::string_view reason, const std::vector<CurrencyPair>&,
                          const std::vector<CurrencyPair>&) override {
            last = std::string(place) + ' ' + std::string(reason);
        }
        std::string last;
    };
    const auto reports = New<Reports>();
    AnalyticsService::SetManager(reports);
    CurrencyHelper::Grant({{"Energy", 200}, {"Crystals", 200}});
    const auto life = Put(OB10_L)->GetComponent<WorkplaceLifeComponent>();
    life->CompleteSteps(9);  // Only the last step is long enough for a timer.
    ASSERT_TRUE(life->Work(false));
    Pass(1);
    ViewDefinitionComponent::Of(*There()).GetView<BoardTimerView>(ViewType::BoardTimer)->OnClick();
    EXPECT_EQ(reports->last, "skip_obstacle OB10_L");
    AnalyticsService::SetManager(nullptr);
}
