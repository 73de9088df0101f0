#include <gtest/gtest.h>
#include "app/application_initializer.h"
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "core/async_init.h"
#include "core/game_data.h"
#include "core/queue.h"
#include "engine/scene/frame.h"
#include "profile/profile_service.h"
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

class Profile : public IProfileManager {
public:
    Handle<UserProfile> CurrentProfile() const override { return nullptr; }
    bool ReadOnly() const override { return false; }
    void ToggleField(std::string_view field) override { done += "to " + std::string(field) + ", "; }
    void UploadCurrentProfile(BackendUploadMode mode) override {
        done += mode == BackendUploadMode::NoUpload ? "save, " : "upload, ";
    }
    std::string done;
};

TEST_F(GameTest, SavesWhenItIsLeftButNeverHalfLoaded) {
    auto profile = New<Profile>();
    ProfileService::SetManager(profile);
    auto& game = ApplicationInitializer::Launch();
    game.OnApplicationPause(true);
    Frame::Step(1.0 / 60);
    game.OnApplicationPause(true);
    game.OnApplicationQuit();
    EXPECT_EQ(profile->done, "");
    RunUntilOpen();
    game.OnApplicationPause(true);
    game.OnApplicationPause(false);
    ReloadScene("event1");
    game.OnApplicationPause(true);  // the field has been left already
    RunUntilClosed();
    RunUntilOpen();
    game.OnApplicationQuit();
    EXPECT_EQ(profile->done, "upload, to event1, save, save, ");
}

}  // namespace
