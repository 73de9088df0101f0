// Buildings and beds on an island, over hours of play, with the game closed and opened in between.
#include <gtest/gtest.h>
#include "board/empty_cells_finder.h"
#include "board/piece.h"
#include "core/lessons.h"
#include "core/local_notifications.h"
#include "core/queue.h"
#include "economy/currency_helper.h"
#include "economy/workers.h"
#include "fields/test_field.h"
#include "merge/group_actions.h"
#include "pieces/matchable_piece.h"
#include "pieces/touch_reaction.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/air_ship_view.h"
#include "world/air_ships.h"
#include "world/bed.h"
#include "world/building.h"
#include "world/chest.h"
#include "world/helper.h"
#include "world/mine.h"
#include "world/obstacles.h"
#include "world/parts.h"
#include "world/retirement.h"
#include "world/toys.h"
#include "world/tree.h"
#include "world/upgradeable.h"
#include "world/workers.h"

namespace {
using enum PieceType::Id;

// Each test gets a new purse, a field made from a default profile, and a clock that Pass and Away
// move on. The helpers act on whatever stands at cell, so a test that places its piece by itself
// has to set cell too.
class Island : public testing::Test {
protected:
    void SetUp() override {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        PurseService::SetManager(New<Purse>());
        const auto profile = DefaultProfileBuilder::Create();
        // The counts of free builders below rest on this number: 1 while one site is being built,
        // 2 when all are home.
        profile->GetStorageItem(Currency::Worker).Amount = 2;
        field.emplace(profile);
        Pass(1);
    }
    void TearDown() override {
        // The field goes first, while the purse and the clock it was played with are still in
        // place.
        field.reset();
        PurseService::SetManager(nullptr);
        DeviceClock::Release();
    }
    // Clock and frames move by the same small step, so timers that read the clock and motions that
    // follow the frames stay together. A part of a step counts as a whole one: Pass(0.1) takes two
    // steps, Pass(0.12) takes three and so lasts 0.15 seconds.
    void Pass(double seconds) const {  // of play
        for (; seconds > 0; seconds -= 0.05) {
            DeviceClock::Step(TimeSpan::Of(0.05));
            Frame::Step(0.05);
        }
    }
    // The clock jumps while no field exists, so whatever is finished afterwards was worked out
    // from the save. Handles and event connections from before belong to the old field: look
    // pieces up again with There() and connect again. The second of play at the end makes Away(10)
    // last eleven seconds in all.
    void Away(int seconds) {  // with the game closed
        const auto saved = field->SaveAndLoad();
        // Motions still under way must not run on once the pieces they move are gone.
        Tween::KillAll();
        field.reset();
        DeviceClock::Step(TimeSpan::Of(seconds));
        field.emplace(saved);
        Pass(1);
    }
    // Takes the free cell nearest to a fixed spot and leaves cell pointing there, so There, State
    // and Tap mean the newest piece. A test that still needs the one before must keep its position
    // first.
    Handle<Piece> Put(int type) {  // on free ground
        cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 1).at(0);
        const auto piece = field->Put(type, cell.X, cell.Y);
        // The piece in the logic and its picture are made separately. Pieces that only fill up the
        // ground in the tests below do without the picture.
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*piece, cell);
        Pass(0.5);
        return piece;
    }
    // Looked up anew at each call, so it stays right after Away or when the piece has turned into
    // another. It is null when the cell is empty, which State does not check for.
    Handle<Piece> There() const { return field->Logic().GetPieceAt(cell); }
    BuildingState State() const { return There()->GetComponent<PieceStateComponent>()->State(); }
    int Workers() const { return CurrencyHelper::Balance(Currency::Worker); }  // that are free
    bool IsWorked() const { return field->board->GetComponent<WorkersComponent>()->Check(cell); }
    void Tap() {
        field->hand->Tap(cell);
        Pass(0.5);
    }
    // Counts pieces, not the ground they cover: a plinth of two by two cells is one.
    int Count(int type) const { return static_cast<int>(field->CellsOf(type).size()); }

    // Optional, so that Away can destroy the field and build the next one within the same test.
    std::optional<TestField> field;
    // A position outlives a reload, which a handle to a piece does not.
    BoardPosition cell;
};
}  // namespace

// A tap on an idle site switches between Waiting and Warning, and the choice is kept in the save.
// Once Work has taken a builder, the site must keep its progress through a reload and a move, and
// give him back at the end.
TEST_F(Island, SitesWaitForABuilderAndBecomeHouses) {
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
    // The building time stands in the definition of the finished house, not in that of its site.
    const int seconds = GetPieceDef(A5)->Delay;
    Pass(seconds / 2.0);
    Away(1);
    EXPECT_EQ(State(), BuildingState::InProgress);
    const auto to = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear(cell, 1).at(0);
    field->hand->Drag(cell, to);
    Pass(1);
    // Workers are looked up by position, so the check below only means something with the new
    // cell.
    cell = to;
    EXPECT_TRUE(IsWorked()) << "he went with his site";
    int used = 0;
    // Connected only now, since a listener on the board from before Away would hear nothing.
    field->board->Events().On<WorkerUsed>().Connect(Always{[&] { ++used; }});
    // Half the time and more is already over, so the full time leaves plenty to spare.
    Pass(seconds);
    EXPECT_EQ(used, 1) << "quests count it";
    EXPECT_EQ(There()->PieceType(), A5);
    EXPECT_EQ(Workers(), 2);
}

TEST_F(Island, SitesFinishWhileTheGameIsClosed) {
    Put(A5Fake)->GetComponent<PieceStateComponent>()->Work();
    // More than a day passes at once, with no frame played in between. The site has to find out on
    // loading that its time is over, and the builder has to be free again.
    Away(100000);
    Pass(1);
    EXPECT_EQ(There()->PieceType(), A5);
    EXPECT_EQ(Workers(), 2);
}

TEST_F(Island, WithoutABuilderOrWhenHeIsCalledBackNothingIsBuilt) {
    // With no builder left, Work can't begin, and the site goes on showing its mark.
    CurrencyHelper::Spend({"Worker", 2});
    const auto site = Put(A5Fake)->GetComponent<PieceStateComponent>();
    site->Work();
    Pass(0.5);
    EXPECT_EQ(State(), BuildingState::Warning);
    CurrencyHelper::Grant({{"Worker", 2}});
    site->Work();
    // Called back before any time has passed: the builder is free again at once, and the hundred
    // seconds that follow must not finish the house.
    site->Cancel();
    Pass(100);
    EXPECT_EQ(State(), BuildingState::Warning);
    EXPECT_EQ(Workers(), 2);
}

// He takes what time he has off a building, keeps the rest, and leaves his thread behind once he has none.
TEST_F(Island, RedCapHelpersHurryBuildings) {
    // Asks by position each time, because every Away in the loop replaces the piece.
    const auto helper = [&](BoardPosition at) {
        return field->Logic().GetPieceAt(at)->GetComponent<BaseWorkerPieceBoardObserver>();
    };
    Put(Boost_WR);
    auto at = cell;
    const int hour = helper(at)->Delay(), work = GetPieceDef(A8)->Delay;
    Put(B1);
    EXPECT_FALSE(helper(at)->Use(cell, true)) << "no building";
    int left = hour;
    // Each building takes its whole time off the helper. If he had 3600 seconds and a building
    // took 1200, the rounds would begin with 3600, 2400 and 1200. His time must be a whole
    // multiple of the building's, or some would be left over and he would still be there when the
    // loop ends.
    for (; left >= work; left -= work) {
        ASSERT_EQ(helper(at)->Delay(), left);
        Put(A8Fake);
        field->hand->Drag(at, cell);
        // No time passes while closed, so the house is finished by the helper and not by the
        // clock. The next round also checks that his remaining time was saved.
        Away(0);
        EXPECT_EQ(There()->PieceType(), A8) << field->Picture();
        EXPECT_EQ(Workers(), 2) << "no builder was needed";
        // He has just used up the last of his time, so there is no helper left to look for.
        if (left == work) break;
        ASSERT_EQ(Count(Boost_WR), 1);
        at = field->CellsOf(Boost_WR).at(0);
    }
    EXPECT_EQ(Count(Boost_WR), 0);
    EXPECT_EQ(Count(Boost_WR1), 1) << field->Picture();
}

// A helper is refused by a site whose timer is paused. On one that a builder has already begun, he
// pays only for the time still left, and the builder comes home.
TEST_F(Island, RedCapHelpersLeaveWhatTheyCannotDo) {
    Put(A8Fake);
    const auto site = There()->GetComponent<PieceStateComponent>();
    // The next Put moves cell on to the helper, so the site's position is kept here.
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
    // If a building took 60 seconds and ten had gone by, he would lose 50 and not 60. The
    // tolerance of one second covers the steps of play.
    EXPECT_NEAR(helper->Delay(), GetPieceDef(Boost_WR)->Delay - left, 1) << "it had begun";
    Pass(3);
    EXPECT_EQ(field->Logic().GetPieceAt(at)->PieceType(), A8);
    EXPECT_EQ(Workers(), 2);
    EXPECT_FALSE(field->Logic().IsLockedCell(at));
}

TEST_F(Island, BedsGiveTheirHarvestsAndLieFallow) {
    // A copy, so it stays usable while the field is replaced again and again below.
    const auto def = *GetPieceDef(PR_A4)->ReproductionDef;
    Put(PR_A4);
    const auto fruit = PieceType::Parse(def.ReproductionId);
    for (int harvest = 1; harvest <= def.Limit; ++harvest) {
        // What the bed holds before the tap is the measure for what must lie on the ground after
        // it, and a reload in between may not change it.
        const auto waiting = There()->GetComponent<RewardsStoreComponent>()->Rewards();
        if (harvest % 3 == 0) Away(10);  // ripe fruit waits
        ASSERT_EQ(There()->GetComponent<RewardsStoreComponent>()->Rewards(), waiting);
        // Only the last harvest also holds the fallow bed, which then takes the place of this one.
        ASSERT_EQ(waiting.contains(OB_PR_A), harvest == def.Limit);
        Tap();
        Pass(1);
        ASSERT_EQ(Count(fruit), waiting.at(fruit)) << "harvest " << harvest << "\n" << field->Picture();
        for (const auto& at : field->CellsOf(fruit)) {  // room for the next
            field->board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
            field->Logic().RemovePieceAt(at);
        }
        if (harvest == def.Limit) break;
        ASSERT_FALSE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
        // Harvests with an even number ripen while the game is closed, the others in play, so both
        // ways are tried.
        if (harvest % 2 == 0) Away(def.Delay);
        else Pass(def.Delay + 1);
    }
    EXPECT_EQ(There()->PieceType(), OB_PR_A);
}

TEST_F(Island, FruitThatFliesAsTheGameIsLeftIsGivenOnce) {
    Put(PR_A4);
    const auto def = *GetPieceDef(PR_A4)->ReproductionDef;
    const auto fruit = PieceType::Parse(def.ReproductionId);
    const int ripe = There()->GetComponent<RewardsStoreComponent>()->Rewards().at(fruit);
    const int before = CurrencyHelper::Balance(def.StepReward.Currency);
    // The helper Tap would let half a second pass. Here the fruit must still be in the air when
    // the game is closed.
    field->hand->Tap(cell);
    Pass(0.1);
    ASSERT_TRUE(There()->GetComponent<RewardsStoreComponent>()->IsScatter());
    // The flight is cut off. After loading, the fruit must lie on the ground in full and the
    // reward for the step must have been paid a single time.
    Away(0);
    EXPECT_EQ(Count(fruit), ripe);
    EXPECT_FALSE(There()->GetComponent<RewardsStoreComponent>()->IsComplete()) << "the next harvest takes its time";
    EXPECT_EQ(CurrencyHelper::Balance(def.StepReward.Currency), before + def.StepReward.Amount);
    Away(def.Delay);
    EXPECT_TRUE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
}

TEST_F(Island, WhatFindsNoRoomWaits) {
    Put(PR_A4);
    const auto fruit = PieceType::Parse(GetPieceDef(PR_A4)->ReproductionDef->ReproductionId);
    const auto store = There()->GetComponent<RewardsStoreComponent>();
    const int waiting = store->Rewards().at(fruit);
    const auto free = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear(cell, 10000);
    // Starts at 1, so the nearest cell alone stays free and exactly one fruit can land. The rest
    // must stay in the store.
    for (std::size_t i = 1; i < free.size(); ++i) field->Put(B1, free[i].X, free[i].Y);
    Tap();
    Pass(1);
    EXPECT_EQ(Count(fruit), 1);
    EXPECT_EQ(store->Rewards().at(fruit), waiting - 1);
    // With the ground full, another tap neither drops nor loses anything.
    Tap();
    Pass(1);
    EXPECT_EQ(Count(fruit), 1);
    // Makes room for one more, which brings the count on the ground to two.
    field->Logic().RemovePieceAt(free[1]);
    Tap();
    Pass(1);
    EXPECT_EQ(Count(fruit), 2) << "as soon as there is room";
}

// A tree of the third size: three steps, each paid for, each dropping something, and the last one leaves its chest.
TEST_F(Island, TreesFallStepByStep) {
    CurrencyHelper::Grant({{"Energy", 50}});
    Put(OB3_A);
    const auto table = [] { return GameData<ObstaclesDataManager>(); };
    for (int step = 0; step < 3; ++step) {
        // Fetched anew in each round, since the reload in the second step replaces the tree.
        const auto life = There()->GetComponent<ObstacleLifeComponent>();
        ASSERT_TRUE(life);
        ASSERT_EQ(life->Current(), step);
        ASSERT_EQ(life->Energy(), table()->GetStep(OB3_A, step)->Price);
        ASSERT_TRUE(life->Work(false));
        EXPECT_TRUE(Workers::Check(cell));
        // The second step goes on with the game closed, and its builder must still be released
        // afterwards.
        if (step == 1) Away(100);
        // The delay of the last step is used for all three, so it has to be at least as long as
        // the others.
        Pass(table()->GetStep(OB3_A, 2)->Delay + 1);
        EXPECT_FALSE(Workers::Check(cell));
        const auto fallen = There()->GetComponent<RewardsStoreComponent>()->Rewards();
        if (step == 2) {
            EXPECT_EQ(fallen, (RewardsStoreComponent::Pieces{{CH1_A, 1}}));
        }
        int before = 0, after = 0;
        // Pieces of the same type may lie about already. With two on the ground and three to fall,
        // before is 5, and after the tap the ground must hold 5.
        for (const auto& [type, count] : fallen) before += Count(type) + count;
        Tap();
        Pass(1);
        for (const auto& [type, count] : fallen) after += Count(type);
        EXPECT_EQ(after, before) << field->Picture();
    }
    EXPECT_EQ(Count(OB3_A), 0);
    EXPECT_EQ(There()->PieceType(), CH1_A) << "where the tree stood";
}

// What is in a chest is drawn once. It can't be merged away while some of it waits for room.
TEST_F(Island, ChestsHoldWhatTheirTableSays) {
    const auto chest = Put(CH2_A)->GetComponent<ChestPieceComponent>();
    EXPECT_EQ(chest->PossiblePieces(), (std::vector<std::string>{"A2", "A3", "A4"}))
        << "no longer what the smaller one has";
    EXPECT_TRUE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    const auto free = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear(cell, 10000);
    // Starts at 2, so two cells stay free. The chest holds six pieces, so some of them have to
    // wait.
    for (std::size_t i = 2; i < free.size(); ++i) field->Put(B1, free[i].X, free[i].Y);
    chest->Rewards->Drop(false);
    Pass(1);
    const auto left = chest->Rewards->Rewards();
    EXPECT_FALSE(left.empty());
    EXPECT_FALSE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    Away(10);
    EXPECT_EQ(There()->GetComponent<RewardsStoreComponent>()->Rewards(), left);
    // Ten cells are cleared, more than enough for what is left. The positions found before the
    // reload still hold, as they are only coordinates.
    for (std::size_t i = 2; i < 12; ++i) field->Logic().RemovePieceAt(free[i]);
    int opened = 0;
    field->board->Events().On<ChestOpened>().Connect(Always{[&](const ChestOpened&) { ++opened; }});
    Tap();
    Pass(1);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(Count(CH2_A), 0);
    // What landed before the reload and what came after it add up to six, so nothing was drawn
    // again.
    EXPECT_EQ(Count(A2) + Count(A3) + Count(A4), 6) << field->Picture();
}

// The game is closed a tenth of a second after the chest begins to drop. The tap afterwards must
// end with six pieces in all, neither fewer nor some of them twice.
TEST_F(Island, ChestsThatOpenAsTheGameIsLeftGiveAllOfItOnce) {
    Put(CH2_A)->GetComponent<ChestPieceComponent>()->Rewards->Drop(false);
    Pass(0.1);
    Away(0);
    Tap();
    Pass(1);
    EXPECT_EQ(Count(CH2_A), 0);
    EXPECT_EQ(Count(A2) + Count(A3) + Count(A4), 6) << field->Picture();
}

// Worked out, a mine falls into rubble; propped up again it comes back, and after the last time as a better one.
TEST_F(Island, MinesComeBack) {
    CurrencyHelper::Grant({{"Energy", 9999}, {"Coins", 9999}});
    const auto mines = [] { return GameData<PiecesMineDataManager>(); };
    cell = {20, 12, 1};
    // The mine covers two by two cells, so all four have to be empty before it is placed.
    for (const auto& at : BoardPosition::GetRect(cell, 2, 2)) field->Logic().RemovePieceAt(at);
    const auto mine = field->Put(MN_A1, cell.X, cell.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*mine, cell);
    const int loops = mines()->GetMine(MN_A1)->Loop;
    // With three loops, loop is 2 and then 0. The counter is brought down to loop + 1 first, and
    // the collapse takes the last one off: from 3 to 2 in the first round, from 1 to 0 in the
    // second. It needs a mine with at least two loops, since with one the step would be zero and
    // the round would never end.
    for (int loop = loops - 1; loop >= 0; loop -= loops - 1) {  // the first time and the last
        while (mines()->GetCurrentLoop(MN_A1) > loop + 1) mines()->DecrementLoop(MN_A1);
        for (int step = 0; step < mines()->GetMine(MN_A1)->Size; ++step) {
            const auto life = There()->GetComponent<MineLifeComponent>();
            ASSERT_TRUE(life && life->Work(false)) << loop << " " << step;
            EXPECT_FALSE(life->Work(false)) << "one step at a time";
            Pass(3);
            // Tapped without the half second of the helper, so that the reload after the last step
            // catches the pieces in flight.
            field->hand->Tap(cell);
            Pass(0.1);
            if (step + 1 == mines()->GetMine(MN_A1)->Size) Away(0);  // while the last of it flies
            Pass(1.5);
            for (const int type : std::vector<int>{A2, A3, A4, CH1_A})
                for (const auto& at : field->CellsOf(type)) {
                    field->board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
                    field->Logic().RemovePieceAt(at);
                }
        }
        Pass(2);
        // The rubble is the same each time. What it is built up into depends on the loops that are
        // left: MN_A1 while there are some, MN_A2 at zero.
        ASSERT_EQ(There()->PieceType(), MN_A2Fake);
        EXPECT_EQ(mines()->GetCurrentLoop(MN_A1), loop);
        There()->GetComponent<PieceStateComponent>()->Work();
        Away(GetPieceDef(MN_A1)->Delay);
        Pass(2);
        EXPECT_EQ(There()->PieceType(), loop > 0 ? MN_A1 : MN_A2);
    }
}

// Small pieces first, as far as there is room; the large one when it is alone; nothing gets lost on the way.
TEST_F(Island, AirShipsUnloadAsFarAsThereIsRoom) {
    auto* ships = field->Logic().Add<AirShipLogicComponent>();
    ships->Add({{AMFake, 1}, {B1, 3}, {B4, 1}});
    // Three B1 and the B4 that is exchanged for a fourth make the four counted next.
    ships->ReplacePayload(B4, B1);
    EXPECT_EQ(ships->GetPayloadCountInAllAirships(B1), 4);
    const auto view = ships->FindWithPayload(B1);
    ASSERT_TRUE(view);
    const auto free = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 10000);
    // Leaves two cells free, so two of the four pieces can land and two stay aboard.
    for (std::size_t i = 2; i < free.size(); ++i) field->Put(C1, free[i].X, free[i].Y);

    ships->OnClick(*view);
    Pass(2);
    EXPECT_EQ(Count(B1), 2) << field->Picture();
    EXPECT_EQ(ships->GetPayloadCountInAllAirships(B1), 2);
    ships->OnClick(*view);
    Pass(1);
    EXPECT_EQ(ships->GetPayloadCountInAllAirships(B1), 2) << "no room: it keeps them";

    // Away can't be used here: it plays a second before the ships could be added to the new field
    // and read from the save.
    const auto saved = field->SaveAndLoad();
    field.reset();
    field.emplace(saved);
    // The old pointer belonged to the field that has gone.
    ships = field->Logic().Add<AirShipLogicComponent>();
    ships->InitFromSave();
    for (const auto& at : field->CellsOf(C1)) field->Logic().RemovePieceAt(at);
    // The first tap unloads the two small pieces that were left, the second the large one. The
    // ship can be found by the large one both times, because that leaves last.
    for (int tap = 0; tap < 2; ++tap) {
        ASSERT_EQ(ships->Count(), 1U);
        ships->OnClick(*ships->FindWithPayload(AMFake));
        Pass(2);
    }
    EXPECT_EQ(ships->Count(), 0U);
    EXPECT_EQ(Count(B1), 4);
    EXPECT_EQ(Count(AMFake), 1);
}

TEST_F(Island, ATapTakesMoneyOnce) {
    Put(Soft2);
    // The handle is kept because the second touch must reach the same piece, even if the first has
    // already taken it off the board.
    const auto piece = There();
    // No time passes between the touches, yet the balance may grow by a single amount.
    for (int tap = 0; tap < 2; ++tap) piece->GetComponent<TouchReactionComponent>()->Touch(cell);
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

TEST_F(Island, HoldersOpenAndBecomePartsOfFinerOnes) {
    CurrencyHelper::Grant({{"Energy", 100}});
    // Each row names a holder, what stands in its place afterwards and the treasure it gives. In
    // the second row these are the same chest, so the piece that takes the holder's place is
    // itself the one more that is counted.
    for (const auto& [holder, next, treasure] : {std::tuple{HL2_A, HL3_A, CH1_A}, {HL6_A, CH3_A, CH3_A}}) {
        Put(holder);
        while (!There()->GetComponent<LifeComponent>()->IsDead()) {
            // Stops the test if a step is refused, since the loop would otherwise never come to an
            // end.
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

TEST_F(Island, PlinthsTakeTheFinestHousesAndBecomeWonders) {
    const auto free = [&] { return field->Logic().GetComponent<EmptyCellsFinderComponent>(); };
    cell = free()->Find2x2Area({20, 13, 1})->front();
    const auto plinth = field->Put(AMFake, cell.X, cell.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*plinth, cell);
    Pass(0.5);
    // Places a house beside the plinth and drags it there. It leaves cell alone, which must go on
    // meaning the plinth, and tells by the emptied ground whether the house was taken.
    const auto feed = [&](int type) {
        const auto to = cell, at = free()->FindNear({20, 13, 1}, 1).at(0);
        const auto house = field->Put(type, at.X, at.Y);
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*house, at);
        Pass(0.5);
        field->hand->Drag(at, to);
        Pass(1.5);
        return field->Logic().GetPieceAt(at) == nullptr;
    };
    // Counts the places shown as taken in the picture, so that what is drawn is compared with the
    // level, after a reload as well.
    const auto houses_seen = [&] {
        const auto places = There()->ActorView()->Where()->Find("View/plinth")->Children();
        return std::ranges::count_if(places, [](auto& place) { return place->Find("taken")->IsOn(); });
    };
    for (int level = 1; level < 5; ++level) {
        EXPECT_EQ(State(), BuildingState::Default);
        ASSERT_TRUE(feed(A8)) << field->Picture();
        EXPECT_EQ(There()->GetComponent<UpgradeablePieceComponent>()->Level(), level);
        if (level == 2) Away(10);
        EXPECT_EQ(houses_seen(), level);
    }
    // With the fourth house the plinth turns from Default into a site that asks for its builder.
    EXPECT_EQ(State(), BuildingState::Warning);
    There()->GetComponent<PieceStateComponent>()->Work();
    Away(GetPieceDef(AM)->Delay);
    Pass(2);
    ASSERT_EQ(There()->PieceType(), AM);
    // The finished wonder still takes houses, even the smallest, but now they count as points.
    EXPECT_TRUE(feed(A1));
    EXPECT_EQ(There()->GetComponent<UpgradeablePieceComponent>()->Points(), 1);
}

TEST_F(Island, ToysHideInTheHarvestUntilTheirSetIsComplete) {
    auto* codex = GameDataService::Current()->Add<CodexDataManager>();
    EXPECT_EQ(Toys::Hidden(), None) << "before the first dish";
    PlayedFieldDef()->BuildPiece(RC_I);
    const int toy = Toys::Hidden(), last = codex->Chains().GetLast(toy);
    ASSERT_TRUE(PieceType::Is(toy, PieceTypeFilter::Extra));
    // Asking again must not change the choice while the set is incomplete.
    EXPECT_EQ(Toys::Hidden(), toy);

    field->board->Add<OutdatedRewardsComponent>();
    Put(PR_A4);
    const auto store = There()->GetComponent<RewardsStoreComponent>();
    store->AddUnique(toy);
    // Building the last of the chain completes the set, so the toy waiting in the bed has to be
    // exchanged for what it is worth.
    codex->OnPieceBuilded(last);
    EXPECT_FALSE(store->Rewards().contains(toy));
    const int light = PieceType::Parse(GetPieceDef(toy)->SpawnResources->Currency);
    EXPECT_TRUE(store->Rewards().contains(light)) << "what is left of them is good for something else";
    EXPECT_NE(Toys::Hidden(), toy);
}

// Seeds that nobody needs any more merge no more; who takes them gets what they are good for now.
TEST_F(Island, RetiredCropsTurnIntoOtherThings) {
    const auto before = ObstaclesDataManager::CheckProductionDead;
    // Static, so that the function below can read it without capturing anything. It keeps its
    // value after the test, hence the assignment that follows.
    static bool retired;
    retired = false;
    // Whole division puts all pieces of one crop together: numbers such as 1201 and 1205 would
    // both give 12.
    ObstaclesDataManager::CheckProductionDead = [](int piece) { return retired && piece / 100 == PR_C1 / 100; };
    int converted = 0;
    Put(PR_C1);
    field->board->Events().On<ProductConverted>().Connect(
        Always{[&](const ProductConverted& event) { converted += event.PieceType == PR_C1; }});
    Tap();
    EXPECT_EQ(There()->PieceType(), PR_C1);
    EXPECT_TRUE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    retired = true;
    // Changing the answer is not enough: the pieces on the board learn of it through this call.
    GameData<ObstaclesDataManager>()->UpdateSequence();
    EXPECT_FALSE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    Away(10);
    EXPECT_FALSE(There()->GetComponent<MatchablePieceComponent>()->IsMatchable());
    // The first connection went with the old board. This one hears the conversion, which must be
    // counted once.
    field->board->Events().On<ProductConverted>().Connect(
        Always{[&](const ProductConverted& event) { converted += event.PieceType == PR_C1; }});
    Tap();
    Pass(1);
    EXPECT_EQ(PieceType::Parse(There()->PieceType()), GetPieceDef(PR_C1)->SpawnResources->Currency);
    EXPECT_EQ(converted, 1);
    Put(PR_C4);
    EXPECT_FALSE(There()->GetComponent<WorkplaceLifeComponent>()) << "nothing grows there";
    // The check is shared by all tests, so the former one is put back.
    ObstaclesDataManager::CheckProductionDead = before;
}

// Beds that stand when their crop retires lie fallow at once; what was ripe there, and what trees and chests hold of
// it, is worth something else now.
TEST_F(Island, BedsOfARetiredCropFadeAtOnceAndLoseNothing) {
    const auto before = ObstaclesDataManager::CheckProductionDead;
    static bool retired;
    retired = false;
    ObstaclesDataManager::CheckProductionDead = [](int piece) { return retired && piece / 100 == PR_C1 / 100; };
    const int worth = PieceType::Parse(GetPieceDef(PR_C1)->SpawnResources->Currency);
    const auto chest = Put(CH1_A)->GetComponent<RewardsStoreComponent>();
    // Two seeds and a house, to show that only what belongs to the retired crop is exchanged, and
    // in the same number.
    chest->InitRewards(RewardsStoreComponent::Pieces{{PR_C1, 2}, {A1, 1}});
    const auto ripe = Put(PR_C4)->GetComponent<RewardsStoreComponent>()->Rewards();
    ASSERT_TRUE(ripe.contains(PR_C5));
    retired = true;
    // The change is made while the field runs, without a reload, so the handle to the chest stays
    // good.
    field->board->ActionExecutor()->AddAction(New<ReplacePRAction>());
    Pass(0.5);
    EXPECT_EQ(There()->PieceType(), PR_C4);
    EXPECT_FALSE(There()->GetComponent<WorkplaceLifeComponent>());
    EXPECT_TRUE(There()->ActorView());
    // The ripe fruit keeps its type and number in the bed, while the seeds in the chest are
    // exchanged.
    EXPECT_EQ(There()->GetComponent<RewardsStoreComponent>()->Rewards().at(PR_C5), ripe.at(PR_C5));
    EXPECT_FALSE(chest->Rewards().contains(PR_C1));
    EXPECT_EQ(chest->Rewards().at(worth), 2);
    EXPECT_EQ(chest->Rewards().at(A1), 1);
    ObstaclesDataManager::CheckProductionDead = before;
}

// Only the site that the player has just made asks for a builder by itself.
TEST_F(Island, SitesOutOfAFogOnlyShowTheirMark) {
    const auto cells = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 2);
    const auto group = New<CreateGroupPieces>();
    group->Pieces = {{cells[0], A5Fake}, {cells[1], B5Fake}};
    // Pieces made as a group show Warning at once, whereas a site placed by Put begins with
    // Waiting.
    field->board->ActionExecutor()->PerformAction(group);
    for (const auto& at : cells)
        EXPECT_EQ(field->Logic().GetPieceAt(at)->GetComponent<PieceStateComponent>()->State(), BuildingState::Warning);
}

// The first bed is ripe before anybody has asked for its fruit.
TEST_F(Island, NothingIsPickedBeforeTheStoryComesToOrders) {
    // Gives the same answer for every step of the story, so one switch opens everything.
    struct Story : ITutorialProgress {
        bool IsCompeted(int) const override { return done; }
        bool IsStarted(int) const override { return done; }
        bool done = false;
    };
    const auto story = New<Story>();
    TutorialProgressService::SetManager(story);
    const auto bed = Put(PR_C4)->GetComponent<RewardsStoreComponent>();
    Tap();
    EXPECT_FALSE(bed->IsComplete());
    EXPECT_TRUE(ViewDefinitionComponent::Of(*There()).GetView<BubbleView>(ViewType::Bubble)->IsShow()) << "it says so";
    Away(10);
    EXPECT_FALSE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
    // Set before the call below, so that whoever asks during it already hears yes.
    story->done = true;
    story->OnCompleted(-4);
    EXPECT_TRUE(There()->GetComponent<RewardsStoreComponent>()->IsComplete());
    Tap();
    Pass(1);
    EXPECT_GT(Count(PR_C5), 0);
    TutorialProgressService::SetManager(nullptr);
}

// On an event's island, as soon as they have landed; at home they are empty.
TEST_F(Island, SurprisesLetTheirPiecesOut) {
    const auto let_out = [&] {
        Put(E_SP_C2);
        // Put only places the piece, so the landing is announced by hand.
        field->board->Events().Raise(PieceThrown{There()});
        Pass(2);
        return Count(E1_A1) + Count(E1_A2);
    };
    EXPECT_EQ(let_out(), 0);
    ProfileService::Current()->CurrentProfile()->ToggleField("event1");
    // Both calls are counted together. The first gave nothing, so these two come from the second.
    EXPECT_EQ(let_out(), 2);
    EXPECT_EQ(There()->PieceType(), E_SP_C2) << "it stays, to be merged";
    Tap();
    EXPECT_EQ(Count(E1_A1) + Count(E1_A2), 2) << "it is empty";
    ProfileService::Current()->CurrentProfile()->ToggleField("main");
}

TEST_F(Island, FourPartsAskForABuilderWhoComesBackWhenNothingCanBeMadeOfThem) {
    auto& parts = *field->Logic().GetComponent<PartPiecesLogicComponent>();
    const auto four = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 4);
    for (const auto& at : four) field->Put(A8, at.X, at.Y);
    parts.Add({A8, four});
    // The bubble hangs on the third of the four positions. One that is missing and one that is
    // hidden both count as no question.
    const auto question = [&] {
        const auto piece = field->Logic().GetPieceAt(four[2]);
        const auto bubble = ViewDefinitionComponent::Of(*piece).GetView<BubbleView>(ViewType::BuildingBubble);
        return bubble && bubble->IsShow() ? bubble : nullptr;
    };
    ASSERT_TRUE(question());
    question()->OnClick();
    EXPECT_EQ(Workers(), 2);
    EXPECT_EQ(Count(A8), 4);
    // Three are not enough: the whole group is forgotten, not only the piece that was taken away.
    parts.Remove(four[0]);
    EXPECT_FALSE(question());
    EXPECT_TRUE(parts.GetAllPositions().empty());
}

TEST_F(Island, WondersAskAsSoonAsTheyHaveRested) {
    cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
    const auto wonder = field->Put(AM, cell.X, cell.Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*wonder, cell);
    const auto rest = wonder->GetComponent<WorkplaceLifeComponent>()->TimerCooldown;
    // A short rest instead of the defined one: the wonder must be silent after nine seconds and
    // ask after eleven.
    rest->Delay = 10;
    rest->Start();
    const auto asks = [&] {
        const auto shown = ViewDefinitionComponent::Of(*wonder).GetView<UIBoardView>(ViewType::ObstacleBubble);
        return shown && shown->IsShow();
    };
    Pass(9);
    EXPECT_FALSE(asks());
    Pass(2);
    EXPECT_TRUE(asks());
}

TEST_F(Island, TheFinestHousesGoToTheirPlinthByATap) {
    const auto block = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1});
    // Placed without Put, so cell stays free to follow the houses.
    const auto plinth = field->Put(AMFake, block->front().X, block->front().Y);
    field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*plinth, block->front());
    const auto levels = plinth->GetComponent<UpgradeablePieceComponent>();
    Put(A7);
    Tap();
    EXPECT_EQ(There()->PieceType(), A7) << "not fine enough";
    for (int house = 1; house <= levels->GetMaxLevel(); ++house) {
        Put(A8);
        field->hand->Tap(cell);
        // The second tap comes while the house is on its way and must not raise the level again.
        field->hand->Tap(cell);  // before it has gone
        Pass(1.5);
        EXPECT_FALSE(There());
        EXPECT_EQ(levels->Level(), house);
    }
    Put(A8);
    Tap();
    EXPECT_EQ(There()->PieceType(), A8) << "there is no room for it";
    GameDataService::Current()->Add<CodexDataManager>();  // that wonder is news
    GameData<ObstaclesDataManager>()->Reload();
    // Reads the table at each call and returns a copy, so the two checks see the state before and
    // after the work began.
    const auto drops = [] { return GameData<ObstaclesDataManager>()->GetStep(OB1_A, 0)->PieceWeights.front(); };
    EXPECT_FALSE(drops().IsAlternative);
    EXPECT_TRUE(plinth->GetComponent<PieceStateComponent>()->Work());
    EXPECT_TRUE(drops().IsAlternative) << "its trees know that nobody needs so much of it now";
}

TEST_F(Island, NoticesTellOfWhatIsBeingDone) {
    LocalNotificationsService::SetManager(New<LocalNotifications>());
    const auto running = [] { return LocalNotificationsService::Current()->Running(); };
    Put(A5Fake)->GetComponent<PieceStateComponent>()->Work();
    Put(OB3_A);
    ASSERT_EQ(running().size(), 1U) << "nobody works at the tree";
    EXPECT_EQ(running()[0].Type, NotifyType::BuildPieceComplete);
    There()->GetComponent<WorkplaceLifeComponent>()->Work(false);
    EXPECT_EQ(running().size(), 2U);
    Away(0);
    // A reload must replace the notices, not add to them: two and not four.
    EXPECT_EQ(running().size(), 2U) << "those of before have gone";
    Pass(100);
    EXPECT_TRUE(running().empty());
    LocalNotificationsService::SetManager(nullptr);
}

// Several may wait for the same one.
TEST_F(Island, ChainedMinesOpenOnceTheirWonderStands) {
    QueueService::SetManager(New<QueueManager>());
    QueueService::Current()->Run();
    // Put looks for a single free cell, but these pieces need a block of two by two.
    const auto put = [&](int type) {
        cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1})->front();
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*field->Put(type, cell.X, cell.Y), cell);
    };
    put(MN_C);
    put(MN_C);
    Away(100);
    EXPECT_EQ(State(), BuildingState::LockedWithCondition);
    // Placed after the reload, so the mines must have kept their condition in the save and notice
    // the wonder when it appears.
    put(AM);
    Pass(10);
    EXPECT_EQ(Count(MN_C), 0);
    EXPECT_EQ(Count(MN_C1), 2) << field->Picture();
    for (const auto& at : field->CellsOf(MN_C1)) EXPECT_FALSE(field->Logic().IsLockedCell(at));
    QueueService::SetManager(nullptr);
}
