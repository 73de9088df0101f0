#include <gtest/gtest.h>
#include "app/application_initializer.h"
#include "app/playground.h"
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_positions_cache.h"
#include "core/async_init.h"
#include "core/game_data.h"
#include "core/queue.h"
#include "engine/scene/frame.h"
#include "profile/profile_slots.h"
#include "support/storage.h"
#include "ui/ui_manager.h"

namespace {

struct GameTest : Storage {
    static bool Open() {
        const auto ui = UIService::Current();
        return ui && ui->IsShown("MainWindow") && !ui->IsShown("LauncherWindow");
    }
    void RunUntilClosed() {
        for (int frame = 0; frame < 600 && Open(); ++frame) Frame::Step(1.0 / 60);
    }
    void RunUntilOpen() {
        for (int frame = 0; frame < 600 && !Open(); ++frame) Frame::Step(1.0 / 60);
        ASSERT_TRUE(Open());
    }
};

TEST_F(GameTest, OpensAndReloads) {
    ApplicationInitializer::Launch();
    RunUntilOpen();
    const auto hub = GameDataService::Current();
    ASSERT_TRUE(hub);

    UIService::Current()->ShowWindow("MarketWindow");
    ReloadScene("event1");
    ReloadScene("main");  // refused: one is under way
    Frame::Step(1.0 / 60);
    EXPECT_FALSE(Open());
    EXPECT_FALSE(UIService::Current()->IsShown("MarketWindow"));
    RunUntilOpen();
    EXPECT_TRUE(AsyncInitService::Current()->IsAllComponentsInited());
    EXPECT_TRUE(GameDataService::Current());
    EXPECT_TRUE(BoardService::Current()->FirstBoard());
    EXPECT_FALSE(hub) << "the old design data is gone";

    int performed = 0;
    auto action = New<QueueActionComponent>();
    action->SetAction(Always{[&] { ++performed; }});
    QueueService::Current()->AddAction(action);
    EXPECT_EQ(performed, 1) << "the new queue runs";
}

TEST_F(GameTest, SavesWhenItIsLeftButNeverHalfLoaded) {
    const auto saves = [] {
        const auto saved = ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId()));
        const auto profile = saved.manager->CurrentProfile();
        return profile->CurrentFieldName() + " " + std::to_string(profile->Version);
    };
    auto& game = ApplicationInitializer::Launch();
    game.OnApplicationPause(true);
    Frame::Step(1.0 / 60);
    game.OnApplicationPause(true);
    game.OnApplicationQuit();
    EXPECT_EQ(saves(), "main 0");
    RunUntilOpen();
    game.OnApplicationPause(true);
    EXPECT_EQ(saves(), "main 1");
    game.OnApplicationPause(false);
    ReloadScene("event1");
    RunUntilClosed();
    EXPECT_EQ(saves(), "event1 2");
    game.OnApplicationPause(true);  // the field has been left already
    RunUntilOpen();
    EXPECT_EQ(ProfileService::Current()->CurrentProfile()->Field()->Name(), "event1");
    game.OnApplicationQuit();
    EXPECT_EQ(saves(), "event1 3");
}

TEST_F(GameTest, ThePlaygroundIsAGameOfItsOwn) {
    const auto home = Files::DataFolder();
    Playground::Enter();
    ApplicationInitializer::Launch();
    RunUntilOpen();
    Frame::Step(1.0 / 60);
    const auto board = BoardService::Current()->FirstBoard();
    std::size_t pieces = 0;
    for (const auto& [type, cells] : board->BoardLogic()->PositionsCache()->Cache()) pieces += cells.size();
    EXPECT_EQ(pieces, 110u);
    EXPECT_GT(board->BoardLogic()->EmptyCellsFinder()->EmptyCount(), 30u) << "room to move them";
    EXPECT_FALSE(std::filesystem::exists(home / "Storage")) << "the player's saves";
}

}  // namespace
