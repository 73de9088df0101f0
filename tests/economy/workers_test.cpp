#include "economy/workers.h"
#include <gtest/gtest.h>
#include "economy/constants_data_manager.h"
#include "economy/currency_save.h"
#include "engine/scene/frame.h"
#include "support/full_purse.h"

namespace {
struct WorkersBoard : Component<WorkersBoard, ECSEntity> {};

struct WorkersTest : testing::Test {
    FullPurse purse{{{"Worker", 2}, {"WorkerLimit", 2}}};
    std::shared_ptr<WorkersBoard> board;
    Handle<WorkersComponent> workers;
    std::vector<std::shared_ptr<TimerComponent>> timers;
    static constexpr BoardPosition a{1, 1, 1}, b{2, 2, 1}, c{3, 3, 1};

    WorkersTest() {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        Open();
    }
    ~WorkersTest() override { DeviceClock::Release(); }
    void Open() {
        board = New<WorkersBoard>();
        workers = board->Add<WorkersComponent>();
    }
    Handle<TimerComponent> Job(int seconds) {
        timers.push_back(New<TimerComponent>());
        timers.back()->Delay = seconds;
        timers.back()->Start();
        return timers.back();
    }
    int Free() { return purse["Worker"].Amount; }
};
}  // namespace

TEST_F(WorkersTest, EachJobTakesAndReturnsExactlyOneBuilder) {
    EXPECT_TRUE(workers->Get(a, Job(60)));
    EXPECT_FALSE(workers->Get(a, Job(60)));
    EXPECT_EQ(Free(), 1);
    EXPECT_EQ(purse["Workplace"].Amount, 1);
    EXPECT_TRUE(workers->Replace(a, c, timers[0]));
    EXPECT_FALSE(workers->Return(a));
    EXPECT_TRUE(workers->Return(c));
    EXPECT_FALSE(workers->Return(c));
    EXPECT_EQ(Free(), 2);
}

TEST_F(WorkersTest, ShowWhichJobEndsFirstIfAllAreBusy) {
    std::vector<BoardPosition> shown;
    std::size_t busy = 0;
    workers->OnAllBusy.Connect(Always{[&](BoardPosition first, const std::vector<Handle<TimerComponent>>& all) {
        shown.push_back(first);
        busy = all.size();
    }});
    workers->Get(a, Job(60));
    workers->Get(b, Job(20));
    EXPECT_EQ(workers->GetFirstTime(), 20);
    EXPECT_FALSE(workers->Get(c, Job(10)));
    EXPECT_EQ(shown, std::vector{b});
    EXPECT_EQ(busy, 2U);
    DeviceClock::Step(TimeSpan::Of(18));
    EXPECT_FALSE(workers->Get(c, Job(10)));
    EXPECT_EQ(shown.size(), 1U) << "she is free in a moment";
}

TEST_F(WorkersTest, KeepTheirJobsAfterAReload) {
    workers->Get(a, Job(60));
    workers->Get(b, Job(60));
    Open();
    EXPECT_EQ(Free(), 0);
    EXPECT_TRUE(workers->Init(a, Job(60)));
    workers->ReturnLosses();
    EXPECT_EQ(Free(), 1) << "whoever lost her job is free";
    EXPECT_TRUE(workers->Check(a));
    workers->Get(b, Job(60));

    ProfileService::Current()->ToggleField("event1");
    Open();
    EXPECT_FALSE(workers->Return(a)) << "that cell lies on another island";
    EXPECT_FALSE(workers->Get(a, Job(5)));
    EXPECT_EQ(Saved<CurrencySaveComponent>()->WorkerUnlockDelay, "1,1,1;2,2,1;");
}

TEST_F(WorkersTest, AnExtraBuilderLeavesAfterALimitedTime) {
    const auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    hub->Add<ConstantsDataManager>()->ExtraWorkerDelay = 100;
    const auto pass = [](double seconds) {
        DeviceClock::Step(TimeSpan::Of(seconds));
        Frame::Step(seconds);
    };
    workers->InitExtra();
    EXPECT_EQ(Free(), 3);
    EXPECT_EQ(PurseService::Current()->Shown("Worker"), 2) << "she still flies to the panel";
    pass(1000);
    workers->StartExtra();
    EXPECT_EQ(PurseService::Current()->Shown("Worker"), 3);
    for (const auto job : {a, b, c}) EXPECT_TRUE(workers->Get(job, Job(500)));
    pass(100);
    EXPECT_EQ(purse["WorkerLimit"].Amount, 2);
    workers->Return(a);
    EXPECT_EQ(Free(), 0) << "she was the one to leave";
    workers->Return(b);
    workers->Return(c);
    EXPECT_EQ(Free(), 2);
    for (int i = 0; i < 3; ++i) workers->InitExtra();
    EXPECT_EQ(purse["WorkerBuyCount"].Amount, 2);
}
