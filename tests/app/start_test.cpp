#include <gtest/gtest.h>
#include "app/application_initializer.h"
#include "app/scene_loaders.h"
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_ids.h"
#include "board/piece_positions_cache.h"
#include "core/async_init.h"
#include "core/currency.h"
#include "core/game_data.h"
#include "core/half_done.h"
#include "core/queue.h"
#include "core/unsaved.h"
#include "engine/scene/frame.h"
#include "engine/system/resources.h"
#include "fields/field_def.h"
#include "fields/fogs_data_manager.h"
#include "merge/basic_actions.h"
#include "profile/profile_slots.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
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
    float progress = 0;
    for (int frame = 0; frame < 600 && !Open(); ++frame, Frame::Step(1.0 / 60))
        if (const auto start = AsyncInitService::Current()) {
            EXPECT_GE(start->GetTotalProgress(), progress);
            progress = start->GetTotalProgress();
        }
    EXPECT_EQ(AsyncInitService::Current()->GetTotalProgress(), 1);
    EXPECT_FALSE(Scene::Root().Find("SplashScreen")) << "the first picture would hide the island for good";
    const auto hub = GameDataService::Current();
    ASSERT_TRUE(hub);

    UIService::Current()->ShowWindow("ConfirmationWindow");
    ReloadScene("event1");
    ReloadScene("main");  // refused: one is under way
    RunUntilClosed();
    EXPECT_FALSE(UIService::Current()->IsShown("ConfirmationWindow"));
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

TEST_F(GameTest, EachIslandWaitsAsItWasLeft) {
    const auto logic = [] { return BoardService::Current()->FirstBoard()->BoardLogic(); };
    const auto go_to = [&](const std::string& field) {
        ReloadScene(field);
        RunUntilClosed();
        RunUntilOpen();
        Frame::Step(1.0 / 60);
    };
    ApplicationInitializer::Launch();
    RunUntilOpen();
    Frame::Step(1.0 / 60);
    const BoardPosition from{19, 12, 1}, to{20, 12, 1};
    ASSERT_TRUE(logic()->MovePieceFromTo(from, to));
    go_to("event1");
    EXPECT_TRUE(logic()->IsEmpty({20, 18, 1}));
    EXPECT_EQ(logic()->GetElementTypeAt({19, 19, 1}), PieceType::E1_A1);
    ASSERT_TRUE(logic()->RemovePieceAt({19, 19, 1}));
    go_to("main");
    EXPECT_TRUE(logic()->IsEmpty(from));
    EXPECT_EQ(logic()->GetElementTypeAt(to), PieceType::NPC_A1);
    go_to("event1");
    EXPECT_TRUE(logic()->IsEmpty({19, 19, 1}));
}

// The game's resources, but for one table that holds nothing.
struct WithBrokenTable {
    explicit WithBrokenTable(const std::string& table) {
        const auto whole = Resources::Folder();
        std::filesystem::create_directory(folder.path / "configs");
        for (const auto& entry : std::filesystem::directory_iterator(whole))
            if (entry.path().filename() != "configs") Link(entry, folder.path);
        for (const auto& entry : std::filesystem::directory_iterator(whole / "configs"))
            if (entry.path().filename() != table) Link(entry, folder.path / "configs");
        EXPECT_TRUE(Files::Write(folder.path / "configs" / table, "{}"));
        Resources::SetFolder(folder.path);
    }
    ~WithBrokenTable() {
        Resources::SetFolder({});
        LogBook::errors = 0;
    }
    static void Link(const std::filesystem::path& file, const std::filesystem::path& to) {
        std::filesystem::create_symlink(file, to / file.filename());
    }
    TempFolder folder;
};

TEST_F(GameTest, NoHalfIslandIsEverSaved) {
    ApplicationInitializer::Launch();
    RunUntilOpen();
    {
        const WithBrokenTable table("event1_fogs.data");
        ReloadScene("event1");
        RunUntilClosed();
        RunUntilOpen();
        EXPECT_EQ(ProfileService::Current()->CurrentProfile()->Field()->Name(), "main") << "it can be played";
        EXPECT_TRUE(BoardService::Current()->FirstBoard());
    }
    const WithBrokenTable table("main_layout.data");
    ReloadScene("main");
    RunUntilClosed();
    for (int frame = 0; frame < 600; ++frame) Frame::Step(1.0 / 60);
    EXPECT_FALSE(Open());
    EXPECT_TRUE(UIService::Current()->IsShown("MessageWindow"));
    EXPECT_TRUE(ProfileService::Current()->ReadOnly());
    EXPECT_FALSE(BoardService::Current() && BoardService::Current()->FirstBoard());
}

TEST_F(GameTest, SavesSoonAfterTheBoardHasChanged) {
    const auto saved = [] {
        ProfileService::Current()->FinishSaving();
        const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId());
        return ProfileSlots::Load(slot).manager->CurrentProfile()->Version;
    };
    const auto wait = [](int seconds) {
        for (int i = 0; i < seconds * 10; ++i) Frame::Step(0.1);
    };
    ApplicationInitializer::Launch();
    RunUntilOpen();
    wait(4);
    const int before = saved();
    EXPECT_GT(before, 0) << "a new island";
    wait(10);
    EXPECT_EQ(saved(), before) << "nothing has happened";
    const auto logic = BoardService::Current()->FirstBoard()->BoardLogic();
    ASSERT_TRUE(logic->RemovePieceAt({19, 12, 1}));
    wait(4);
    EXPECT_EQ(saved(), before + 1);
}

// Paid for, and there only once the board has made a step.
struct Purchase : Component<Purchase>, IHalfDone {
    bool IsHalfDone() const override { return paid; }
    void Finish() override {
        paid = false;
        BoardService::Current()->FirstBoard()->ActionExecutor()->AddAction(
            New<FillBoardAction>(PieceType::B1, std::vector<BoardPosition>{{20, 12, 1}}));
    }
    bool paid = true;
};

TEST_F(GameTest, SavesNothingHalfDone) {
    auto& game = ApplicationInitializer::Launch();
    RunUntilOpen();
    const auto wait = [](double seconds) {
        for (int i = 0; i < seconds * 10; ++i) Frame::Step(0.1);
    };
    const auto saved = [] {
        ProfileService::Current()->FinishSaving();
        const auto profile = ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId())).manager;
        const auto& pieces = *profile->CurrentProfile()->Field()->GetComponent<FieldDefComponent>()->Pieces;
        return std::pair(profile->CurrentProfile()->GetStorageItem(Currency::Coins).Amount,
                         std::ranges::find(pieces, int{PieceType::B1}, &PieceSaveItem::Id) != pieces.end());
    };
    wait(4);
    BoardService::Current()->FirstBoard()->Add<Purchase>();
    ProfileService::Current()->CurrentProfile()->GetStorageItem(Currency::Coins).Amount = 7;
    SomethingToSave();
    wait(6);
    EXPECT_EQ(saved(), std::pair(0, false)) << "it waits";
    game.OnApplicationPause(true);
    EXPECT_EQ(saved(), std::pair(7, true)) << "it can't wait";
}

TEST_F(GameTest, NobodyLeavesAnIslandThatCantBeSaved) {
    ApplicationInitializer::Launch();
    RunUntilOpen();
    for (int i = 0; i < 40; ++i) Frame::Step(0.1);
    const auto profile = [] { return ProfileService::Current()->CurrentProfile(); };
    const auto file = ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId())->Path();
    const auto in_the_way = file.string() + ".new";
    ProfileService::Current()->FinishSaving();
    std::filesystem::create_directory(in_the_way);
    profile()->GetStorageItem(Currency::Coins).Amount = 7;
    SomethingToSave();
    ReloadScene("event1");
    for (int i = 0; i < 100; ++i) Frame::Step(0.1);
    EXPECT_TRUE(Open());
    const auto ui = UIService::Current();
    ASSERT_TRUE(ui->IsShown("MessageWindow"));
    ui->CloseWindow("MessageWindow");
    for (int i = 0; i < 200; ++i) Frame::Step(0.1);
    EXPECT_FALSE(ui->IsShown("MessageWindow")) << "once is enough";
    EXPECT_EQ(profile()->CurrentFieldName(), "main");
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);

    std::filesystem::remove(in_the_way);
    for (int i = 0; i < 100; ++i) Frame::Step(0.1);
    ProfileService::Current()->FinishSaving();
    EXPECT_EQ(ReadProfile(*Files::Read(file)).value()->GetStorageItem(Currency::Coins).Amount, 7) << "tried again";
    ReloadScene("event1");
    RunUntilClosed();
    RunUntilOpen();
    EXPECT_EQ(profile()->CurrentFieldName(), "event1");
    EXPECT_EQ(profile()->GetStorageItem(Currency::Coins).Amount, 7);
}

TEST_F(GameTest, WhoIsntTaughtHasAtOnceWhatLessonsGive) {
    ApplicationInitializer::Launch();
    RunUntilOpen();
    const auto profile = ProfileService::Current()->CurrentProfile();
    EXPECT_EQ(profile->GetStorageItem(Currency::Worker).Amount, 2);
    EXPECT_EQ(profile->GetStorageItem(Currency::Mana).Amount, 200);
    EXPECT_TRUE(GameData<FogsDataManager>()->IsPieceReached(*GameData<FogsDataManager>()->GetDef({24, 9, 0})));
}

}  // namespace
