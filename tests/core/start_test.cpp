#include <gtest/gtest.h>
#include "core/async_init.h"
#include "core/launch.h"
#include "engine/app/application.h"
#include "engine/base/log.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/scene/tween.h"

namespace {

std::string started;  // Names of the steps, in the order in which they started.

template <char Name, bool Later = false>
class Step : public AsyncInitComponentBase {
public:
    void Execute() override {
        started += Name;
        if (!Later) Complete();
    }
    float Progress() const override { return IsCompleted() ? 1 : 0.5f; }
    using AsyncInitComponentBase::Complete;
};
using A = Step<'A'>;
using B = Step<'B'>;
using C = Step<'C'>;
using Slow = Step<'S', true>;
struct Broken : AsyncInitComponentBase {
    void Execute() override { throw std::runtime_error("no disk"); }
};
struct OtherA : A {};

struct StartTest : testing::Test {
    void SetUp() override { started.clear(); }
    std::shared_ptr<AsyncInitManager> start = New<AsyncInitManager>();
    int completed = 0;
    Later<> done = Always{[this] { ++completed; }};
};

TEST_F(StartTest, RunsStepsDepthFirst) {
    start->Add<B>().After<A>();
    start->Add<A>();
    start->Add<C>();
    start->Run(done);
    EXPECT_EQ(started, "ABC");
    EXPECT_EQ(completed, 1);
    start->Run(done);
    EXPECT_EQ(completed, 2) << "with nothing new it is complete at once";
}

TEST_F(StartTest, OnlyDependentStepsWaitForASlowStep) {
    auto& slow = start->Add<Slow>();
    start->Add<B>().After<Slow>();
    start->Add<C>();
    start->Run(done);
    EXPECT_EQ(started, "SC");
    EXPECT_FLOAT_EQ(start->GetTotalProgress(), (0.5f + 0.5f + 1) / 3);
    start->Add<Slow>();  // Dropped: the first Slow isn't complete yet.
    slow.Complete();
    slow.Complete();
    EXPECT_EQ(started, "SCB");
    EXPECT_EQ(completed, 1);
}

TEST_F(StartTest, ReplacesCompletedStepsForAReload) {
    start->Add<A>();
    start->Add<B>().After<A>();
    start->Run();
    start->Add<B>().After<A>();
    EXPECT_FALSE(start->IsAllComponentsInited());
    EXPECT_FALSE(start->IsCompleted<B>());
    start->Run(done);
    EXPECT_EQ(started, "ABB");
    EXPECT_EQ(completed, 1);
}

TEST_F(StartTest, RunsIndependentStepsEvenIfOneFails) {
    start->Add<Broken>();
    start->Add<A>();
    start->Add<B>().After<Broken>();
    start->Add<C>().After<OtherA>();  // Never starts: no step of exactly this class was added.
    start->Run(done);
    EXPECT_EQ(started, "A");
    EXPECT_EQ(completed, 0);
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
}

TEST(AsyncTaskSeriesTest, ReportsOnceWhenTheLastTaskIsOver) {
    auto series = New<AsyncTaskSeries<int>>();
    std::vector<AsyncTaskSeries<int>::Report> running;
    for (int i = 0; i < 3; ++i) series->AddTask([&](auto report) { running.push_back(report); });
    std::vector<int> good, bad;
    int reports = 0;
    const Later<bool, std::vector<int>, std::vector<int>> done = Always{[&](bool ok, const auto& yes, const auto& no) {
        EXPECT_FALSE(ok);
        ++reports;
        good = yes;
        bad = no;
    }};
    series->Execute(done);
    running[2](true, 2);
    running[1](false, 1);
    EXPECT_EQ(reports, 0);
    running[0](true, 0);
    EXPECT_EQ(reports, 1);
    EXPECT_EQ(good, (std::vector{2, 0}));
    EXPECT_EQ(bad, std::vector{1});
}

TEST(LoadingLog, NumbersItsSteps) {
    std::string told;
    const int listener = LogBook::Listen([&](LogBook::Level, std::string_view line) { told = line; });
    ApplicationLoadingInfo::LogStep("profile", "from disk");
    ApplicationLoadingInfo::LogStep("board");
    ApplicationLoadingInfo::LogLoadingQueue();
    LogBook::Leave(listener);
    EXPECT_EQ(told.substr(0, 3), "1 (");
    EXPECT_NE(told.find("s) => profile from disk\n2 ("), told.npos);
}

TEST(LaunchWatchdog, EndsAGameThatDoesNotOpen) {
    LaunchWatchdog::Run(5);
    Tween::KillAll();  // As in a reload of the game: the time limit must stay.
    for (int second = 0; second < 6; ++second) Frame::Step(1);
    const auto guard = New<Object>();
    bool late = false;
    Tween(guard.get()).RealTime().Wait(0.3).Call([&] {
        late = true;
        Application::Quit();
    });
    Application::Run();
    EXPECT_FALSE(late);
    Scene::Clear();
}

}  // namespace
