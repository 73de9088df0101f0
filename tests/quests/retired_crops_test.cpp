#include "quests/retired_crops.h"
#include <gtest/gtest.h>
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"
#include "trade/orders.h"

TEST(RetiredCrops, RetireOnceAQuestAsksForItAndNoMoreSeedsCome) {
    OpenGame();
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::PR_C1);
    auto& level = ProfileService::Current()->CurrentProfile()->GetStorageItem("Level").Amount;
    level = 30;
    EXPECT_FALSE(IsCropRetired(PieceType::PR_C4)) << "nobody has asked for it yet";
    GameData<QuestsDataManager>()->StartQuests({"524_ConvertProduct"});
    EXPECT_TRUE(IsCropRetired(PieceType::PR_C4));
    EXPECT_FALSE(IsCropRetired(PieceType::PR_A4));
    EXPECT_FALSE(IsCropRetired(PieceType::A4));
    level = 29;
    EXPECT_FALSE(IsCropRetired(PieceType::PR_C4)) << "its seeds still come";
}

TEST(RetiredCrops, ArentOrderedEvenIfThePlayerHadNoPlantsToGiveUp) {
    OpenGame();
    auto& board = *FirstBoard();
    auto& logic = *board.BoardLogic();
    for (const int plant : {PieceType::PR_C1, PieceType::PR_C2, PieceType::PR_C3, PieceType::PR_C4})
        for (const auto& at : logic.PositionsCache()->GetPiecePositionsByType(plant)) logic.RemovePieceAt(at);
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::PR_C4);
    const auto orders = GameData<OrdersDataManager>();
    ASSERT_TRUE(orders->GetOrder(PieceType::NPC_A));
    const auto at = logic.EmptyCellsFinder()->FindNear({23, 12, 1}, 1).at(0);
    logic.AddPieceToBoard(at.X, at.Y, board.CreatePieceFromType(PieceType::NPC_A));
    ProfileService::Current()->CurrentProfile()->GetStorageItem("Level").Amount = 30;
    GameData<QuestsDataManager>()->CheckConditions();
    EXPECT_TRUE(GameData<QuestsDataManager>()->IsQuestCompleted("524_ConvertProduct"));
    EXPECT_FALSE(orders->OrderOf(PieceType::NPC_A));
}
