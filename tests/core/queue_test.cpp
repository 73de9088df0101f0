#include <gtest/gtest.h>
#include "core/queue_conditions.h"
#include "engine/scene/frame.h"
#include "support/thumb.h"

namespace {

struct Calm : QueueConditionComponent {};
class CalmProcessor : public ConditionProcessor<Calm, ConditionProcessorSystemComponent> {
public:
    bool calm = false;
    bool IsMet(const Calm&) const override { return calm; }
};

struct QueueTest : testing::Test {
    std::string performed;
    std::shared_ptr<QueueManager> queue = New<QueueManager>();
    std::shared_ptr<CalmProcessor> calm = New<CalmProcessor>();

    void SetUp() override { queue->AddConditionProcessor(calm); }
    std::shared_ptr<QueueActionComponent> Action(const char* id, int priority = 0) {
        auto action = New<QueueActionComponent>();
        action->Uid = id;
        action->Priority = priority;
        action->SetAction(Always{[this, id] { performed += id; }});
        return action;
    }
    template <class C>
    void Wait(const char* id, C condition, int priority = 0) {
        auto action = Action(id, priority);
        action->AddCondition(std::move(condition));
        queue->AddAction(action);
    }
};

TEST_F(QueueTest, PerformsTheHighestPriorityFirstOnceItRuns) {
    queue->AddAction(Action("a"));
    queue->AddAction(Action("b", 5));
    queue->AddAction(Action("c"));
    queue->AddAction(Action("c", 9));         // Ignored: "c" is queued already.
    queue->AddAction(Action("a", -1), true);  // Replaces the first "a".
    EXPECT_EQ(performed, "");
    queue->Run();
    EXPECT_EQ(performed, "bca");
    queue->AddAction(Action("d"));
    EXPECT_EQ(performed, "bcad");
    EXPECT_FALSE(queue->IsActionScheduled("a"));
}

TEST_F(QueueTest, WaitsForConditions) {
    queue->Run();
    Wait("a", Calm());
    Wait("b", Calm(), 1);
    queue->AddAction(Action("c"));
    EXPECT_EQ(performed, "c");
    Frame::Step(0.1);
    EXPECT_EQ(performed, "c");
    calm->calm = true;
    Frame::Step(0.1);
    EXPECT_EQ(performed, "cba");
}

TEST_F(QueueTest, LetsAnActionChangeTheQueue) {
    queue->Run();
    auto first = Action("a");
    first->SetAction(Always{[this] {
        performed += "a";
        queue->AddAction(Action("b"));
        performed += "-";
        queue->StopAndClear();
        queue->AddAction(Action("c"));
    }});
    Wait("never", Calm());
    queue->AddAction(first);
    EXPECT_EQ(performed, "ab-");
    calm->calm = true;
    queue->Run();
    Frame::Step(0.1);
    EXPECT_EQ(performed, "ab-");
}

TEST_F(QueueTest, PerformsActionsWhenTheirWaitingTimeIsOver) {
    queue->AddConditionProcessor(New<ElapsedTimeQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<AutoCheckQueueConditionProcessorComponent>());
    queue->Run();
    Wait("now", ElapsedTimeQueueConditionComponent(0));
    Wait("late", ElapsedTimeQueueConditionComponent(2));
    auto both = Action("every");
    both->AddCondition(AutoCheckQueueConditionComponent(3)).AddCondition(Calm());
    queue->AddAction(both);
    EXPECT_EQ(performed, "now");
    Frame::Step(1.9);
    EXPECT_EQ(performed, "now");
    Frame::Step(0.1);
    EXPECT_EQ(performed, "nowlate");
    Frame::Step(1);  // The queue checks the action at 3 s, but `Calm` isn't met.
    calm->calm = true;
    queue->CheckAll();
    Frame::Step(2.9);
    EXPECT_EQ(performed, "nowlate");
    Frame::Step(0.1);
    EXPECT_EQ(performed, "nowlateevery");
}

// The queue waits for a pause between the player's touches. The longer an action has waited, the shorter the pause may
// be.
TEST_F(QueueTest, WaitsForAPauseBetweenTouchesButNotForever) {
    bool is_question_open = false, is_merging = false;
    queue->AddConditionProcessor(
        New<RestingHandsConditionProcessor>([&] { return is_question_open; }, [&] { return is_merging; }));
    queue->Run();
    const auto pass = [](double seconds) {
        for (int i = 0; i < std::lround(seconds * 10); ++i) Frame::Step(0.1);
    };
    Thumb::Down(0, {5, 5});
    pass(5);
    Wait("calm ", RestingHandsQueueCondition());
    pass(5);
    EXPECT_EQ(performed, "");
    Thumb::Up(0, {5, 5});
    pass(0.8);
    EXPECT_EQ(performed, "");
    pass(0.4);
    EXPECT_EQ(performed, "calm ");

    const auto busy = [&](double seconds) {  // Taps, one every 0.8 s.
        for (; seconds > 0; seconds -= 0.8) {
            Thumb::Down(0, {5, 5});
            pass(0.1);
            Thumb::Up(0, {5, 5});
            pass(0.7);
        }
    };
    const auto wait = [&] {
        performed = "";
        auto both = Action("at last");
        both->AddCondition(Calm()).AddCondition(RestingHandsQueueCondition());
        queue->AddAction(both);
    };
    wait();
    busy(15);
    calm->calm = true;
    busy(4);
    // A merge runs: `Calm` isn't met, but the waiting time goes on.
    is_merging = true;
    calm->calm = false;
    busy(2);
    is_merging = false;
    calm->calm = true;
    busy(2.4);
    EXPECT_EQ(performed, "") << "it has waited for her hands for less than nine seconds";
    Thumb::Down(0, {5, 5});
    pass(3);
    EXPECT_EQ(performed, "") << "she drags something";
    Thumb::Up(0, {5, 5});
    pass(0.7);
    EXPECT_EQ(performed, "at last");

    wait();
    is_question_open = true;
    busy(18.4);
    EXPECT_EQ(performed, "") << "she is about to answer";
    Thumb::Down(0, {5, 5});
    pass(3);
    EXPECT_EQ(performed, "") << "she drags something, however long it has waited";
    Thumb::Up(0, {5, 5});
    pass(0.2);
    EXPECT_EQ(performed, "at last");
}

TEST_F(QueueTest, PerformsAnActionWhenTheDeviceComesOnline) {
    bool online = false;
    InternetMonitorService::SetManager(New<InternetMonitor>([&] { return online; }));
    queue->AddConditionProcessor(New<IsInternetConnectionChangedConditionProcessorComponent>());
    queue->Run();
    Wait("on", IsInternetConnectionChangedQueueConditionComponent(InternetConnectionState::Available));
    Frame::Step(0.1);
    online = true;
    Frame::Step(0.5);
    EXPECT_EQ(performed, "");
    Frame::Step(0.5);
    EXPECT_EQ(performed, "on");
}

}  // namespace
