#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/piece_ids.h"
#include "economy/currency_helper.h"
#include "progress/levels.h"
#include "support/opened_game.h"
#include "support/watcher.h"
#include "trade/looked_at.h"

namespace {
int Has(std::string_view currency) { return CurrencyHelper::Balance(currency); }

TEST(NextLevelWindow, RaisesTheLevelOnceHoweverItCloses) {
    OpenGame();
    const auto ui = UIService::Current();
    const std::pair<const char*, std::function<void(Window&)>> ways[] = {
        {"taps",
         [](Window& window) {
             for (int i = 0; i < 5; ++i, Wait(1)) window.OnBack();
         }},
        {"close", [](Window& window) { window.Close(), window.Close(); }},
        {"at once", [](Window& window) { window.CloseNow(); }},
    };
    for (const auto& [name, way] : ways) {
        SCOPED_TRACE(name);
        const int level = Has("Level"), limit = Has("EnergyLimit"), mana = Has("Mana");
        CurrencyHelper::Grant({{"Experience", GameData<LevelsDataManager>()->Price()}});
        // The window waits until the player has looked at the rewards of the previous level.
        Wait(LookedAt::kWindowPause + 2);
        const auto window = ui->GetShowed("NextLevelWindow");
        ASSERT_TRUE(window);
        EXPECT_EQ(Has("Level"), level) << "not before it has been celebrated";
        way(*window);
        Wait(1);
        EXPECT_EQ(Has("Level"), level + 1);
        EXPECT_EQ(Has("EnergyLimit"), limit + 1);
        EXPECT_EQ(Has("Mana") - mana, level == 1 ? 5 : level == 2 ? 12 : 19);
        EXPECT_EQ(Has("Experience"), 0);
        EXPECT_FALSE(ui->IsAnyOpen());
    }
}

TEST(NextLevelWindow, OpensOnlyOnceEvenIfExperienceIsEarnedMeanwhile) {
    OpenGame();
    const auto ui = UIService::Current();
    CurrencyHelper::Grant({{"Experience", GameData<LevelsDataManager>()->Price()}});
    Wait(LookedAt::kWindowPause + 2);
    ASSERT_TRUE(ui->IsShown("NextLevelWindow"));
    CurrencyHelper::Grant({{"Experience", 1}});
    Wait(2);
    ui->CloseWindow("NextLevelWindow");
    Wait(LookedAt::kWindowPause + 5);
    EXPECT_FALSE(ui->IsAnyOpen());
}

TEST(NextLevelWindow, WaitsUntilThePlayerIsOnTheMainIsland) {
    OpenGame();
    SetProfileIsland("event1");
    CurrencyHelper::Grant({{"Experience", GameData<LevelsDataManager>()->Price()}});
    Wait(LookedAt::kWindowPause + 2);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen());
    SetProfileIsland("main");
    CurrencyHelper::Grant({{"Experience", 1}});
    Wait(LookedAt::kWindowPause + 2);
    EXPECT_TRUE(UIService::Current()->IsShown("NextLevelWindow"));
}

TEST(Purse, KeepsRewardsThatAreStillFlyingWhenTheSceneReloads) {
    OpenGame();
    const int coins = Has("Coins");
    CurrencyHelper::Grant({{"Coins", 30}, {"A1", 2}})->Fly({100, 100});
    Wait(0.3);
    EXPECT_EQ(PurseService::Current()->Shown("Coins"), coins);
    ReloadScene("main");
    Wait(1);
    RunUntilOpen();
    EXPECT_EQ(Has("Coins"), coins + 30);
    EXPECT_EQ(PurseService::Current()->Shown("Coins"), coins + 30);
}

TEST(MainWindow, CanBeTouchedAfterAReloadWhileWindowsWereQueued) {
    OpenGame();
    const auto ui = UIService::Current();
    for (const int piece : {PieceType::NPC_B, PieceType::NPC_C}) ui->ShowWindow(CharacterUnlocked{{.Piece = piece}});
    Wait(1);
    ReloadScene("main");
    Wait(1);
    RunUntilOpen();
    const auto* settings = ui->GetShowed("MainWindow")->Owner()->Find("leftButtonsCanvasGroups/optionsBaseButton");
    EXPECT_TRUE(settings->box->Interactive());
}
}  // namespace
