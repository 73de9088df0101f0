#include <gtest/gtest.h>
#include "app/application_initializer.h"
#include "app/start_graph.h"
#include "core/async_init.h"
#include "core/game_data.h"
#include "core/queue.h"
#include "engine/scene/frame.h"
#include "support/storage.h"
#include "ui/ui_manager.h"

namespace {

struct GameTest : Storage {
    static bool Open() {
        const auto ui = UIService::Current();
        return ui && ui->IsShown("MainWindow") && !ui->IsShown("LauncherWindow");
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
    EXPECT_FALSE(hub) << "the old design data is gone";

    int performed = 0;
    auto action = New<QueueActionComponent>();
    action->SetAction(Always{[&] { ++performed; }});
    QueueService::Current()->AddAction(action);
    EXPECT_EQ(performed, 1) << "the new queue runs";
}

}  // namespace
