#include "devtools/plumbing.h"
#include <malloc.h>
#include "core/queue_conditions.h"
#include "engine/draw/sprite_books.h"
#include "live/notifications.h"
#include "live/start_steps.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "ui/window_conditions.h"

void QueueTenMessages() {
    for (int i = 0; i < 10; ++i) {
        auto action = New<QueueActionComponent>();
        action->Uid = "act10" + std::to_string(i);
        action->Priority = 10;
        action->SetAction(Always{[i] { Message{.Text = std::to_string(i)}.Show(); }})
            .AddCondition(OpenedWindowsQueueConditionComponent(UIWindowType::IgnoredWindows))
            .AddCondition(NoMatchInProgressQueueConditionComponent())
            .AddCondition(NoBoardAnimationInProgressQueueConditionComponent({}));
        QueueService::Current()->AddAction(std::move(action));
    }
}

void FreeMemory() {
    SpriteBooks::FreeUnused();
#ifdef __GLIBC__
    malloc_trim(0);  // Returns unused heap memory to the system.
#endif
}

static LocalNotificationsManager* Notices() {
    return dynamic_cast<LocalNotificationsManager*>(LocalNotificationsService::Current().Get());
}
void ShowNotices() {
    if (auto* notices = Notices()) notices->DebugSchedule();
}
void ShowAllNotices() {
    if (auto* notices = Notices()) notices->DebugScheduleAll();
}

void StartWithoutGame(Later<> on_complete) {
    const auto start = New<AsyncInitManager>();
    AsyncInitService::SetManager(start);
    start->Add<ContentAndIconManagersInitComponent>();
    start->Add<LocalAssetBundlesCacheInitComponent>();
    start->Run(std::move(on_complete));
}
