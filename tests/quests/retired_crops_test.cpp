#include "quests/retired_crops.h"
#include <gtest/gtest.h>
#include "board/piece_type.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"

TEST(RetiredCrops, AreThoseThatTheStoryGaveUp) {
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
