#include "app/application_initializer.h"
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "core/application_timers.h"
#include "core/async_init.h"
#include "engine/base/log.h"
#include "engine/system/culture.h"
#include "engine/system/time.h"
#include "profile/profile_service.h"
#include "ui/ui_manager.h"

ApplicationInitializer& ApplicationInitializer::Launch() {
    auto* object = Scene::Add("[ApplicationInitializer]");
    object->stays = true;
    return *object->Add<ApplicationInitializer>();
}

void ApplicationInitializer::OnStart() { StartRoutine(Init()); }

Routine ApplicationInitializer::Init() {
    co_await EndOfFrame();  // the first picture stands before the work begins
    UIService::SetManager(New<QvUIManager>());
    auto start = New<AsyncInitManager>();
    AsyncInitService::SetManager(start);
    AddStartSteps(*start);
    start->Run();
}

namespace {
// Before the game stands whole, a save would keep half of it.
void Save(BackendUploadMode mode) {
    const auto start = AsyncInitService::Current();
    if (!start || !start->IsAllComponentsInited()) return LogBook::Info("Not saved: the game isn't loaded");
    if (const auto profile = ProfileService::Current()) profile->UploadCurrentProfile(mode);
}
}  // namespace

void ApplicationInitializer::OnApplicationPause(bool paused) {
    const auto boards = BoardService::Current();
    const auto board = boards ? boards->FirstBoard() : nullptr;
    if (const auto timers = board ? board->GetComponent<ApplicationTimersComponent>() : nullptr)
        timers->OnApplicationPause(paused);  // first: the rest asks it how long the game was away
    if (paused) return Save(BackendUploadMode::SafeUpload);
    Culture::Reread();  // the player may have travelled, or changed the device's language
    DeviceClock::RereadZone();
}
void ApplicationInitializer::OnApplicationQuit() { Save(BackendUploadMode::NoUpload); }
