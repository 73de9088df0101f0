// Tests everything that brings new pieces: trees, chests, parcels, mines, air ships and event surprises. Also tests
// coins and other currencies on the board, which the player collects with a tap.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "core/lessons.h"
#include "core/queue.h"
#include "economy/energy.h"
#include "engine/ui/graphic.h"
#include "merge/scatter_actions.h"
#include "pieces/matchable_piece.h"
#include "pieces/pieces_data_manager.h"
#include "pieces/touch_reaction.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "support/played_island.h"
#include "tutorial/tutorial.h"
#include "views/view_definition.h"
#include "world/buildings/helper.h"
#include "world/garden/obstacles.h"
#include "world/garden/tree.h"
#include "world/mines/mine.h"
#include "world/sky/air_ship_view.h"
#include "world/sky/air_ships.h"
#include "world/treasures/chances.h"
#include "world/treasures/chest.h"
#include "world/worked_island.h"

namespace {
using enum PieceType::Id;
struct Finds : WorkedIsland {
    // Fills event surprises from their pattern, as the event does.
    static void FillSurprises() {
        const auto tables = GameData<PiecesDataManager>();
        tables->SetSpawnPieces(E_SP_C2, tables->GetSpawnDef(PieceType::Parse("Dynamic_C2"))->SpawnPieces);
    }
};
}  // namespace

TEST_F(Finds, FruitWithoutAFreeCellStaysInItsBed) {
    Put(PR_A4);
    const auto fruit = PieceType::Parse(GetPieceDef(PR_A4)->ReproductionDef->ReproductionId);
    const auto store = There()->GetComponent<RewardsStoreComponent>();
    const int waiting = store->Rewards().at(fruit);
    const auto free = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear(cell, 10000);
    for (std::size_t i = 1; i < free.size(); ++i) field->Put(B1, free[i].X, free[i].Y);
    Tap();
    Pass(1);
    EXPECT_EQ(Count(fruit), 1);
    EXPECT_EQ(store->Rewards().at(fruit), waiting - 1);
    Tap();
    Pass(1);
    EXPECT_EQ(Count(fruit), 1);
    field->Logic().RemovePieceAt(free[1]);
    Tap();
    Pass(1);
    EXPECT_EQ(Count(fruit), 2) << "as soon as there is room";
}

TEST_F(Finds, RewardsOfANewerVersionDontBlockTheOthers) {
    const auto store = Put(CH1_A)->GetComponent<RewardsStoreComponent>();
    store->InitRewards(RewardsStoreComponent::Pieces{{None, 2}, {Hard1, 2}});
    store->ShowBubble();
    Tap();
    Pass(1);
    EXPECT_EQ(Count(Hard1), 2);
}

TEST_F(Finds, AChestThatAnOlderVersionSavedAsEmptyIsFilledAgain) {
    const auto store = Put(CH1_A)->GetComponent<RewardsStoreComponent>();
    auto& saved = PlayedFieldDef()->Rewards;
    saved.Clear();
    saved.Change([&](auto& all) { all.push_back({{}, cell, {}, 3, false}); });
    store->InitInSave(cell);
    store->InitRewards();
    EXPECT_FALSE(store->Rewards().empty());
}

TEST_F(Finds, TreesFallStepByStep) {
    CurrencyHelper::Grant({{"Energy", 50}});
    Put(OB3_A);
    const auto table = [] { return GameData<ObstaclesDataManager>(); };
    for (int step = 0; step < 3; ++step) {
        const auto life = There()->GetComponent<ObstacleLifeComponent>();
        ASSERT_TRUE(life);
        ASSERT_EQ(life->Current(), step);
        ASSERT_EQ(life->Energy(), table()->GetStep(OB3_A, step)->Price);
        ASSERT_TRUE(life->Work(false));
        EXPECT_TRUE(Workers::Check(cell));
        if (step == 2) {  // The builder is called back, and sent again.
            life->Cancel();
            EXPECT_EQ(life->Current(), step);
            const auto bar = ViewDefinitionComponent::Of(*There()).GetView<UIBoardView>(ViewType::ObstacleProgress);
            EXPECT_TRUE(bar && bar->IsShow()) << "how much of it is left";
            ASSERT_TRUE(life->Work(false));
        }
        if (step == 1) Away(100);
        Pass(table()->GetStep(OB3_A, 2)->Delay + 1);
        EXPECT_FALSE(Workers::Check(cell));
        const auto fallen = There()->GetComponent<RewardsStoreComponent>()->Rewards();
        if (step == 2) { EXPECT_EQ(fallen, (RewardsStoreComponent::Pieces{{CH1_A, 1}})); }
        int before = 0, after = 0;
        for (const auto& [type, count] : fallen) before += Count(type) + count;
        Tap();
        Pass(1);
        for (const auto& [type, count] : fallen) after += Count(type);
        EXPECT_EQ(after, before) << field->Picture();
    }
    EXPECT_EQ(Count(OB3_A), 0);
    EXPECT_EQ(There()->PieceType(), CH1_A) << "where the tree stood";
}

TEST_F(Finds, PiecesBehindTreesBecomeReachableWhenATreeFalls) {
    const auto lessons = [&] { return field->board->GetComponent<TutorialLogicComponent>(); };
    const std::pair<const char*, std::function<void()>> meanwhile[] = {
        {"", [] {}},
        {"a lesson begins", [&] { lessons()->LockAll(); }},
        {"an air ship above it is unloaded",
         [&] {
             const auto drop = New<EjectionPieceAction>();
             drop->From = cell;
             drop->Pieces = {{B1, 1}};
             field->board->ActionExecutor()->AddAction(drop);
         }},
    };
    for (const auto& [what, happens] : meanwhile) {
        TearDown();
        SetUp();
        const auto is_free = [&](BoardPosition at) { return field->Logic().IsEmpty(at); };
        const auto cells = field->Logic().EmptyCellsFinder()->FindNear({20, 13, 1}, 100);
        const auto middle =
            *std::ranges::find_if(cells, [&](auto& at) { return std::ranges::all_of(at.Neighbors(), is_free); });
        field->Put(A1, middle.X, middle.Y);
        for (const auto& beside : middle.Neighbors()) field->Put(OB1_A, beside.X, beside.Y);
        Away(1);
        const auto is_open = [&] {
            return field->board->PathfindLocker()->HasPath(*field->Logic().GetPieceAt(middle));
        };
        ASSERT_FALSE(is_open()) << field->Picture();

        cell = middle.Left();
        ASSERT_TRUE(There()->GetComponent<ObstacleLifeComponent>()->Work(false));
        Pass(GameData<ObstaclesDataManager>()->GetStep(OB1_A, 0)->Delay + 1);
        field->hand->Tap(cell);
        Pass(0.1);
        happens();
        Pass(1);
        lessons()->UnlockAll();
        ASSERT_NE(There() ? There()->PieceType() : None, OB1_A) << what;
        EXPECT_TRUE(is_open()) << what << "\n" << field->Picture();
    }
}

TEST_F(Finds, ChestsHoldWhatTheirTableSays) {
    const auto chest = Put(CH2_A)->GetComponent<ChestPieceComponent>();
    EXPECT_EQ(chest->PossiblePieces(), (std::vector<std::string>{"A2", "A3", "A4"}))
        << "no longer what the smaller one has";
    EXPECT_TRUE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    const auto free = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear(cell, 10000);
    for (std::size_t i = 2; i < free.size(); ++i) field->Put(B1, free[i].X, free[i].Y);
    chest->Rewards->Drop(false);
    Pass(1);
    const auto left = chest->Rewards->Rewards();
    EXPECT_FALSE(left.empty());
    EXPECT_FALSE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    Away(10);
    EXPECT_EQ(There()->GetComponent<RewardsStoreComponent>()->Rewards(), left);
    for (std::size_t i = 2; i < 12; ++i) field->Logic().RemovePieceAt(free[i]);
    int opened = 0;
    field->board->Events().On<ChestOpened>().Connect(Always{[&](const ChestOpened&) { ++opened; }});
    Tap();
    Pass(1);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(Count(CH2_A), 0);
    EXPECT_EQ(Count(A2) + Count(A3) + Count(A4), 6) << field->Picture();
}

TEST_F(Finds, ChestsListThePiecesThatTheyCanGive) {
    using namespace testing;
    const auto book = GameDataService::Current()->Add<CodexDataManager>();
    GameDataService::Current()->Add<LevelsDataManager>();
    for (const auto& [bag, plant] : {std::pair{SK1_PR, PR_C1}, {SK2_PR, PR_C2}, {SK3_PR, PR_C3}}) {
        const auto chest = Put(bag)->GetComponent<ChestPieceComponent>();
        EXPECT_THAT(chest->GetRewards(), ElementsAre(Pair(plant, _)));
        EXPECT_THAT(chest->PossiblePieces(), ElementsAre(PieceType::Parse(plant)));
        EXPECT_EQ(ChancesOf(bag).Slots.at(0).Pieces.at(0).Piece, plant);
    }
    const auto chest = Put(CH1_A)->GetComponent<ChestPieceComponent>();
    EXPECT_THAT(chest->PossiblePieces(), Not(Contains("PR_C5"))) << "before she has had its bed";
    book->UnlockPiece(PR_C4, false);
    EXPECT_THAT(chest->PossiblePieces(), Contains("PR_C5"));
}

TEST_F(Finds, ParcelsBringWhatThePlayerNeverHad) {
    const auto book = GameDataService::Current()->Add<CodexDataManager>();
    for (const int last : {A4, C3, NPC_B2, Mana1, CH1_A, SN_A1, E1_A1})
        for (const int piece : book->Chains().GetChain(last)) {
            book->UnlockPiece(piece, false);
            if (piece == last) break;
        }
    GameDataService::Current()->Add<CharactersDataManager>();
    for (const int next : {+NPC_B3, +C4, +A5, +C5, +A6, +C6, +NPC_C1, +NPC_C2}) {
        const auto names = Put(CH_Free)->GetComponent<ChestPieceComponent>()->PossiblePieces();
        EXPECT_THAT(names, testing::Contains(PieceType::Parse(next)));
        There()->GetComponent<ChestPieceComponent>()->Rewards->Drop(false);
        Pass(1);
        EXPECT_EQ(Count(next), 1) << field->Picture();
        book->UnlockPiece(next, false);
    }
    for (const int part : book->Chains().GetChain(NPC_C))
        if (part != NPC_C) book->UnlockPiece(part, false);
    EXPECT_EQ(NextFind::Piece(), None) << "others sleep for weeks";
}

TEST_F(Finds, AChestOpenedAsTheGameClosesGivesEverythingOnce) {
    Put(CH2_A)->GetComponent<ChestPieceComponent>()->Rewards->Drop(false);
    Pass(0.1);
    Away(0);
    Tap();
    Pass(1);
    EXPECT_EQ(Count(CH2_A), 0);
    EXPECT_EQ(Count(A2) + Count(A3) + Count(A4), 6) << field->Picture();
}

TEST_F(Finds, MinesCanBeRepairedAndImproveAfterTheirLastRound) {
    CurrencyHelper::Grant({{"Energy", 9999}, {"Coins", 9999}});
    const auto mines = [] { return GameData<PiecesMineDataManager>(); };
    cell = {20, 12, 1};
    const auto stars = [this] {
        float full = 0;
        const auto view = ViewDefinitionComponent::Of(*There()).GetView<UIBoardView>(ViewType::MineProgress);
        for (const char* star : {"1", "2", "3"})
            full += view->Owner()->Find("canvas/#panel/" + std::string(star) + "/fill")->Get<Image>()->FillAmount();
        return full;
    };
    const int times = mines()->GetMine(MN_A1)->Loop;
    for (const auto& [mine, left, next, full] : {std::tuple{MN_A1, times, MN_A1, 1 + 1.F / static_cast<float>(times)},
                                                 {MN_A1, 1, MN_A2, 2.F},
                                                 // The last level can be worked forever.
                                                 {MN_A3, -1, MN_A3, 3.F}}) {
        if (Count(mine) == 0) {
            for (const auto& at : BoardPosition::GetRect(cell, 2, 2)) {
                field->board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
                field->Logic().RemovePieceAt(at);
            }
            field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*field->Put(mine, cell.X, cell.Y), cell);
        }
        while (mines()->GetCurrentLoop(mine) > left) mines()->DecrementLoop(mine);
        for (int step = 0; step < mines()->GetMine(mine)->Size; ++step) {
            const auto life = There()->GetComponent<MineLifeComponent>();
            ASSERT_TRUE(life && life->Work(false)) << left << " " << step;
            EXPECT_FALSE(life->Work(false)) << "one step at a time";
            Pass(3);
            field->hand->Tap(cell);
            Pass(0.1);
            // The game ends while the last pieces are still flying.
            if (step + 1 == mines()->GetMine(mine)->Size) Away(0);
            Pass(1.5);
            for (const int type : std::vector<int>{A2, A3, A4, A5, CH1_A})
                for (const auto& at : field->CellsOf(type)) {
                    field->board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
                    field->Logic().RemovePieceAt(at);
                }
        }
        Pass(2);
        ASSERT_EQ(There()->PieceType(), mine + 1);
        EXPECT_EQ(mines()->GetCurrentLoop(mine), std::max(left - 1, -1));
        There()->GetComponent<PieceStateComponent>()->Work();
        Away(GetPieceDef(mine)->Delay);
        Pass(2);
        EXPECT_EQ(There()->PieceType(), next);
        EXPECT_FLOAT_EQ(stars(), full);
    }
    // A save from a version whose table had no numbers of rounds. The mines must get their full number.
    for (auto& loop : *PlayedFieldDef()->Loops) loop.Value = -1;
    mines()->Reload();
    EXPECT_EQ(mines()->GetCurrentLoop(MN_A1), times);
}

// Works each kind of mine through all of its levels and beyond. The rubble is repaired in all possible ways.
TEST_F(Finds, EveryMineCanBeRepairedForever) {
    const auto mines = [] { return GameData<PiecesMineDataManager>(); };
    const auto take = [this](BoardPosition at) {
        field->board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
        field->Logic().RemovePieceAt(at);
    };
    const auto site = [this] { return There()->GetComponent<PieceStateComponent>(); };
    const auto sweep = [&] {
        for (const auto flag : {PieceTypeFilter::Normal, PieceTypeFilter::Chest, PieceTypeFilter::Booster})
            for (const int type : PieceType::GetIdsByFilter(flag))
                for (const auto& at : field->CellsOf(type)) take(at);
    };
    const BoardPosition mine{20, 12, 1};
    const std::function<void()> ways[] = {
        [&] {  // A builder repairs the mine while the game is closed.
            EXPECT_TRUE(site()->Work());
            Away(site()->Duration());
        },
        [&] {  // The player ends the repair early, with no free cell around the mine.
            EXPECT_TRUE(site()->Work());
            for (const auto& at : field->Logic().EmptyCellsFinder()->FindNear(mine, 10000)) field->Put(B1, at.X, at.Y);
            site()->Timer()->Subtract(site()->Duration());
            Pass(2);
        },
        [&] {  // Only red-caps repair the mine.
            for (int i = 0; i < 9 && site(); ++i) {
                const auto helper = Put(Boost_WR)->GetComponent<HelperComponent>();
                EXPECT_TRUE(helper->Use(cell = mine, true));
                Pass(2);
            }
        }};
    for (int kind = 0; kind < 13; ++kind) {
        const int head = MN_A + 100 * kind;
        SCOPED_TRACE(PieceType::Parse(head));
        CurrencyHelper::Grant({{"Energy", 999}, {"Coins", 99999}});
        cell = mine;
        for (const auto& at : BoardPosition::GetRect(mine, 2, 2))
            if (field->Logic().GetPieceAt(at)) take(at);
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*field->Put(head, mine.X, mine.Y), mine);
        site()->SetState(BuildingState::Complete);
        Pass(1);
        std::vector<int> levels;
        for (int round = 0; round < 7; ++round) {
            const int now = levels.emplace_back(There()->PieceType() - head);
            while (mines()->GetCurrentLoop(head + now) > 2) mines()->DecrementLoop(head + now);
            const auto life = There()->GetComponent<MineLifeComponent>();
            ASSERT_TRUE(life) << "round " << round;
            life->CompleteSteps(life->Value() - 1);
            ASSERT_TRUE(life->Work(false));
            Pass(2.5);
            Tap();
            Pass(1.5);
            sweep();
            ASSERT_EQ(There()->PieceType(), head + now + 1);
            ways[(kind + round) % std::size(ways)]();
            sweep();
        }
        EXPECT_THAT(levels, testing::ElementsAre(1, 1, 3, 3, 5, 5, 5));
    }
}

TEST_F(Finds, ChainedMinesOpenOnceTheirWonderStands) {
    QueueService::SetManager(New<QueueManager>());
    QueueService::Current()->Run();
    const auto put = [&](int type) {
        cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*field->Put(type, cell.X, cell.Y), cell);
    };
    put(MN_C);
    put(MN_C);
    Away(100);
    EXPECT_EQ(State(), BuildingState::LockedWithCondition);
    put(AM);
    Pass(10);
    EXPECT_EQ(Count(MN_C), 0);
    EXPECT_EQ(Count(MN_C1), 2) << field->Picture();
    for (const auto& at : field->CellsOf(MN_C1)) EXPECT_FALSE(field->Logic().IsLockedCell(at));
    QueueService::SetManager(nullptr);
}

TEST_F(Finds, AirShipsUnloadAsFarAsThereIsRoom) {
    auto* ships = field->Logic().Add<AirShipLogicComponent>();
    Put(A1);
    ships->Add({{AMFake, 1}, {B1, 3}, {B4, 1}},
               field->board->BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y).Flat());
    ships->ReplacePayload(B4, B1);
    EXPECT_EQ(ships->GetPayloadCountInAllAirships(B1), 4);
    const auto view = ships->FindWithPayload(B1);
    ASSERT_TRUE(view);
    const auto free = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 10000);
    for (std::size_t i = 2; i < free.size(); ++i) field->Put(C1, free[i].X, free[i].Y);

    ships->OnClick(*view);
    Pass(0.1);
    EXPECT_FALSE(field->Logic().IsLockedCell(cell)) << "what lies below it doesn't mind";
    Pass(2);
    EXPECT_EQ(Count(B1), 2) << field->Picture();
    EXPECT_EQ(ships->GetPayloadCountInAllAirships(B1), 2);
    ships->OnClick(*view);
    Pass(1);
    EXPECT_EQ(ships->GetPayloadCountInAllAirships(B1), 2) << "no room: it keeps them";
    EXPECT_EQ(ships->DropPayload(*view), AirShipLogicComponent::Dropped::Nothing) << "and she is told why";

    const auto saved = field->SaveAndLoad();
    field.reset();
    field.emplace(saved);
    ships = field->Logic().Add<AirShipLogicComponent>();
    ships->InitFromSave();
    for (const auto& at : field->CellsOf(C1)) field->Logic().RemovePieceAt(at);
    for (int tap = 0; tap < 2; ++tap) {
        ASSERT_EQ(ships->Count(), 1U);
        ships->OnClick(*ships->FindWithPayload(AMFake));
        Pass(2);
    }
    EXPECT_EQ(ships->Count(), 0U);
    EXPECT_EQ(Count(B1), 4);
    EXPECT_EQ(Count(AMFake), 1);
}

TEST_F(Finds, AirShipsRefusePiecesThatCantBeGiven) {
    const auto* ships = field->Logic().Add<AirShipLogicComponent>();
    New<AirShipRewards>()->Keep({{"Mist", 50}});
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    EXPECT_EQ(ships->Count(), 0U) << "it would never open";
}

TEST_F(Finds, AirShipsKeepADistanceFromEachOther) {
    constexpr float kWide = 3.8F, kHigh = 5.2F;
    auto* ships = field->Logic().Add<AirShipLogicComponent>();
    std::vector<Vec2> places;
    for (const int piece : {A1, B1, C1, A2}) {
        ships->Add({{piece, 1}});
        const Vec2 at = ships->FindWithPayload(piece)->At();
        for (const Vec2 other : places)
            EXPECT_TRUE(std::abs(at.x - other.x) >= kWide || std::abs(at.y - other.y) >= kHigh);
        places.push_back(at);
    }
    EXPECT_EQ(ships->Count(), 4U);
    while (ships->Count() < 60) {  // More ships than there is room for.
        ships->Add({{B2, 1}});
        const Vec2 at = ships->FindWithPayload(B2)->At();
        for (const Vec2 other : places) ASSERT_GT((at - other).Length(), 0.3F) << ships->Count();
        places.push_back(at);
    }
}

TEST_F(Finds, OpenedParcelsGiveAChestAndAPartOfTheNextParcel) {
    CurrencyHelper::Grant({{"Energy", 100}});
    for (const auto& [holder, next, treasure] : {std::tuple{HL2_A, HL3_A, CH1_A}, {HL6_A, CH3_A, CH3_A}}) {
        Put(holder);
        while (!There()->GetComponent<LifeComponent>()->IsDead()) {
            ASSERT_TRUE(There()->GetComponent<WorkplaceLifeComponent>()->Work(false));
            Pass(4);
        }
        const int before = Count(treasure);
        Tap();
        Pass(2);
        EXPECT_EQ(There()->PieceType(), next) << field->Picture();
        EXPECT_EQ(Count(treasure), before + 1);
    }
}

// While the last rewards are still flying, the player drops another piece onto the parcel or mine, or drags it away.
TEST_F(Finds, PiecesDroppedOntoAChangingParcelOrMineAreNotLost) {
    for (const int type : {HL2_A, MN_A1})
        for (const bool flicked : {false, true}) {
            SCOPED_TRACE(PieceType::Parse(type) + (flicked ? " flicked" : " hit"));
            TearDown();
            SetUp();
            CurrencyHelper::Grant({{"Energy", 100}});
            Put(Hard1);
            const auto beside = cell;
            cell = field->Logic().EmptyCellsFinder()->Find2x2Area({20, 13, 1})->front();
            field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*field->Put(type, cell.X, cell.Y), cell);
            const auto life = There()->GetComponent<WorkplaceLifeComponent>();
            life->CompleteSteps(life->Value() - 1);
            ASSERT_TRUE(life->Work(false));
            Pass(4);
            field->hand->Tap(cell);
            Pass(0.1);
            if (flicked) field->hand->Drag(cell, beside);
            else field->hand->Drag(beside, cell);
            Pass(4);
            EXPECT_EQ(Count(Hard1), 1) << field->Picture();
            EXPECT_EQ(Count(type), 0) << field->Picture();
            EXPECT_EQ(Count(type + 1), 1) << field->Picture();
        }
}

TEST_F(Finds, EventSurprisesReleaseTheirPiecesOnlyOnEventIslands) {
    FillSurprises();
    const auto let_out = [&] {
        Put(E_SP_C2);
        field->board->Events().Raise(PieceThrown{There()});
        Pass(2);
        return Count(E1_A1) + Count(E1_A2);
    };
    EXPECT_EQ(let_out(), 0);
    SetProfileIsland("event1");
    EXPECT_EQ(let_out(), 2);
    EXPECT_EQ(There()->PieceType(), E_SP_C2) << "it stays, to be merged";
    Tap();
    EXPECT_EQ(Count(E1_A1) + Count(E1_A2), 2) << "it is empty";
    SetProfileIsland("main");
}

TEST_F(Finds, EventSurprisesMergeOnlyWhenTheyAreEmpty) {
    FillSurprises();
    SetProfileIsland("event1");
    const std::vector<BoardPosition> corner{{20, 13, 1}, {20, 12, 1}, {21, 12, 1}, {21, 13, 1}};
    for (const auto& at : corner) {
        field->Logic().RemovePieceAt(at);
        field->board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*field->Put(E_SP_C2, at.X, at.Y), at);
    }
    const auto free = field->Logic().EmptyCellsFinder()->FindNear(corner[1], 10000);
    for (const auto& at : free) field->Put(B1, at.X, at.Y);
    for (const auto& at : corner) field->board->Events().Raise(PieceThrown{field->Logic().GetPieceAt(at)});
    Pass(1);
    const auto merge = [&] {
        field->hand->Drag(corner[0], corner[1]);
        Pass(2);
    };
    merge();
    EXPECT_EQ(Count(E_SP_C2), 4) << "what waits in them would be gone";
    for (std::size_t i = 0; i < 8; ++i) field->Logic().RemovePieceAt(free[i]);
    for (const auto& at : corner) {
        field->hand->Tap(at);
        Pass(2);
    }
    EXPECT_EQ(Count(E1_A1) + Count(E1_A2), 8) << field->Picture();
    merge();
    EXPECT_EQ(Count(E_SP_C3), 1) << field->Picture();
    EXPECT_EQ(Count(E_SP_C2), 1) << "one was too many";
    EXPECT_EQ(Count(E1_A1) + Count(E1_A2), 8) << "and comes back as empty as it was";
    SetProfileIsland("main");
}

TEST_F(Finds, TappedCurrencyIsCollectedOnlyOnce) {
    Put(Soft2);
    for (int tap = 0; tap < 2; ++tap) field->hand->Tap(cell);
    Pass(1);
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), GetPieceDef(Soft2)->SpawnResources->Amount);
    EXPECT_EQ(Count(Soft2), 0);

    Put(Mana2);
    EXPECT_EQ(CurrencyHelper::Balance("ManaFake"), 11) << "light that lies about";
    Tap();
    Pass(1);
    EXPECT_EQ(CurrencyHelper::Balance("ManaFake"), 0);
    EXPECT_EQ(CurrencyHelper::Balance("Mana"), 11);

    Put(Soft1);
    Tap();
    EXPECT_EQ(Count(Soft1), 1) << "too little to be taken";
}

TEST_F(Finds, ExtraBuildersAndEndlessEnergyStartWhenTheyReachTheirPanel) {
    struct Lessons : ITutorialProgress {
        bool over = false;
        bool IsCompeted(int) const override { return over; }
        bool IsStarted(int) const override { return true; }
    };
    struct Sky : IFlights {
        Later<> landed;
        std::shared_ptr<Flight> flight;
        void Fly(Vec2, std::shared_ptr<Flight> one, double) override { flight = std::move(one); }
        void Rise(BoardPosition, std::shared_ptr<Flight>, double) override {}
        void FlyPicture(const std::string&, Vec2, std::string_view, Later<> then) override { landed = std::move(then); }
    };
    const auto lessons = New<Lessons>();
    const auto sky = New<Sky>();
    TutorialProgressService::SetManager(lessons);
    FlightsService::SetManager(sky);
    Put(Worker1);
    const auto tap = There()->GetComponent<TouchReactionComponent>();
    EXPECT_FALSE(tap->Touch(cell)) << "they still wait to be hired for good";
    lessons->over = true;
    EXPECT_TRUE(tap->Touch(cell));

    const auto team = field->board->GetComponent<WorkersComponent>();
    team->AddExtra(600);
    team->FlyExtra({});
    EXPECT_EQ(Workers(), 3);
    EXPECT_FALSE(team->Extra->IsExecuteable()) << "her time begins as she lands";
    sky->flight = nullptr;
    EXPECT_TRUE(team->Extra->IsExecuteable());

    const auto energy = field->board->RegisterComponent(EnergyComponent::Main());
    energy->BeginInfinity(600, "", {});
    EXPECT_FALSE(energy->Infinity->IsExecuteable());
    EXPECT_TRUE(energy->Infinity->IsStarted) << "another one has to wait";
    sky->landed.Once();
    EXPECT_TRUE(energy->Infinity->IsExecuteable());
    TutorialProgressService::SetManager(nullptr);
    FlightsService::SetManager(nullptr);
}
