#include "core/game_data.h"
#include <gtest/gtest.h>
#include "app/game_data_init.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "core/content.h"
#include "fields/fog_save.h"
#include "fields/fogs_data_manager.h"
#include "pieces/match_definition.h"
#include "profile/fresh_profile.h"
#include "progress/codex.h"

TEST(GameData, LoadedForAnotherPlayerLeavesTheCurrentDataUnchanged) {
    PieceType::Init();
    ContentService::SetManager(New<ContentManager>());
    ContentService::Current()->AddBundleToSearch("res_main");
    const auto mine = DefaultProfileBuilder::Create(), other = DefaultProfileBuilder::Create();
    other->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds({"Fog 1_1"});
    GameDataService::SetManager(New<GameDataManager>());
    ASSERT_TRUE(FillGameData(*GameDataService::Current(), *mine));
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::A1);
    {
        const auto second = New<GameDataManager>();
        ASSERT_TRUE(FillGameData(*second, *other));
        EXPECT_TRUE(second->GetComponent<FogsDataManager>()->IsFogCleared("Fog 1_1"));
        EXPECT_FALSE(second->GetComponent<CodexDataManager>()->IsPieceUnlocked(PieceType::A1));
    }
    EXPECT_FALSE(GameData<FogsDataManager>()->IsFogCleared("Fog 1_1"));
    EXPECT_TRUE(CodexService::IsPieceUnlocked(PieceType::A1));
    EXPECT_EQ(GameData<MatchDefinitionComponent>()->GetNext(PieceType::A1), PieceType::A2);
    GameDataService::SetManager(nullptr);
    ContentService::SetManager(nullptr);
}
