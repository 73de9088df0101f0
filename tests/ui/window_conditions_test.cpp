#include "ui/window_conditions.h"
#include <gtest/gtest.h>
#include "engine/scene/frame.h"
#include "support/plain_windows.h"

TEST(WindowConditions, DelayQueuedActionsUntilTheOtherWindowsAreClosed) {
    std::string performed;
    const auto queue = New<QueueManager>();
    const auto wait = [&](const char* id, auto condition, int priority = 0) {
        const auto action = New<QueueActionComponent>();
        action->Uid = id;
        action->Priority = priority;
        action->SetAction(Always{[&performed, id] { performed += id; }}).AddCondition(std::move(condition));
        queue->AddAction(action);
    };
    const PlainWindows windows{"MainWindow", "MarketWindow"};
    const auto ui = UIService::Current();
    queue->AddConditionProcessor(New<OpenedWindowsQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<WindowClosedQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<IsWindowCloseTriggeredQueueConditionProcessorComponent>());
    queue->Run();
    ui->ShowWindow("MainWindow");
    wait("safe ", OpenedWindowsQueueConditionComponent(UIWindowType::IgnoredWindows));
    EXPECT_EQ(performed, "") << "the windows aren't there yet";
    ui->Init({});
    for (int i = 0; i < 2; ++i) Frame::Step(0.1);
    ui->ShowWindow("MarketWindow");
    EXPECT_EQ(performed, "");
    wait("closing ", IsWindowCloseTriggeredQueueConditionComponent({"MarketWindow"}), 1);
    wait("closed ", WindowClosedQueueConditionComponent({"MarketWindow"}), 2);
    ui->CloseWindow("MarketWindow");
    EXPECT_EQ(performed, "safe closed closing ");
    wait("closing ", IsWindowCloseTriggeredQueueConditionComponent({"MarketWindow"}));
    queue->CheckAll();
    EXPECT_TRUE(queue->IsActionScheduled("closing ")) << "only the moment counts";
}
