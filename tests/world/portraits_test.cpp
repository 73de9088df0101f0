// Tests the last merge of a portrait, which wakes an islander.
#include <gmock/gmock.h>
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "fields/test_field.h"
#include "profile/user_purchases.h"
#include "support/opened_game.h"
#include "world/sky/air_ships.h"

namespace {
using enum PieceType::Id;

TEST(Portraits, WakeOneIslanderAndTurnLeftoverPartsIntoCoins) {
    using Stored = RewardsStoreComponent::Pieces;
    PurseService::SetManager(New<Purse>());
    std::shared_ptr<UserProfile> save;
    BoardPosition late, chest;
    {
        const TestField field(DefaultProfileBuilder::Create());
        auto& logic = field.Logic();
        auto* ships = logic.Add<AirShipLogicComponent>();
        ships->Add({{NPC_B2, 3}, {B1, 1}});
        const auto cells = logic.EmptyCellsFinder()->FindNear({20, 13, 1}, 8);
        ASSERT_EQ(cells.size(), 8U);
        // The merge uses four last parts and an orb, although three pieces would be enough. Two more parts lie
        // elsewhere.
        const Cells merged(cells.begin(), cells.begin() + 5), elsewhere(cells.begin() + 5, cells.begin() + 7);
        for (const auto& cell : merged) field.Put(cell == merged.back() ? +Boost_CR : +NPC_B3, cell.X, cell.Y);
        field.Put(NPC_B1, elsewhere[0].X, elsewhere[0].Y);
        field.Put(NPC_B3, elsewhere[1].X, elsewhere[1].Y);
        const auto type_at = [&](BoardPosition cell) { return field.TypeAt(cell.X, cell.Y); };

        const auto& merges = *logic.GetComponent<MatchActionBuilderComponent>();
        EXPECT_FALSE(merges.GetMatchAction({merged[0], merged[1]}, NPC_B3, merged[0]));
        const auto check = merges.CheckMatch(merged, NPC_B3, merged[0]);
        EXPECT_TRUE(check.merges && check.next == NPC_B && check.result == 1);
        ASSERT_TRUE(field.board->ActionExecutor()->PerformAction(merges.GetMatchAction(merged, NPC_B3, merged[0])));
        EXPECT_EQ(type_at(merged[0]), NPC_B) << field.Picture();
        EXPECT_TRUE(logic.IsLockedCell(elsewhere[0])) << "the coins are not seen yet";
        PlayerHand::Watch();

        EXPECT_EQ(field.CellsOf(NPC_B).size(), 1U);
        EXPECT_EQ(type_at(elsewhere[0]), Soft1);
        EXPECT_EQ(type_at(elsewhere[1]), Soft3);
        EXPECT_EQ(field.CellsOf(Soft3).size(), 3U) << "two of the five were too many";
        EXPECT_TRUE(field.CellsOf(NPC_B1).empty() && field.CellsOf(NPC_B3).empty() && field.CellsOf(Boost_CR).empty());
        EXPECT_EQ(ships->GetPayloadCountInAllAirships(Soft2), 3);
        for (const auto& cell : cells) EXPECT_FALSE(logic.IsLockedCell(cell)) << cell.ToString();

        // Parts that came too late to be replaced, as from a chest that was just throwing them out.
        const auto free = logic.EmptyCellsFinder()->FindNear({20, 13, 1}, 2);
        late = free.at(0), chest = free.at(1);
        field.Put(NPC_B2, late.X, late.Y);
        field.Put(CH1_A, chest.X, chest.Y)->GetComponent<RewardsStoreComponent>()->InitRewards(Stored{{NPC_B1, 2}});
        ships->Add({{NPC_B3, 2}});
        save = field.SaveAndLoad();
    }
    PurseService::SetManager(nullptr);
    OpenGame(save);
    PlayerHand::Watch();
    const auto logic = FirstBoard()->BoardLogic();
    EXPECT_EQ(logic->GetElementTypeAt(late), Soft2) << "replaced at the next start";
    EXPECT_EQ(logic->GetPieceAt(chest)->GetComponent<RewardsStoreComponent>()->Rewards(), (Stored{{Soft1, 2}}));
    EXPECT_EQ(BoardPart<AirShipLogicComponent>()->GetPayloadCountInAllAirships(Soft3), 2);
}
}  // namespace
