#include "core/async_init.h"
#include "engine/app/moment.h"
#include "support/opened_game.h"
#include "ui/ui_manager.h"

namespace {
const Moment launcher("launcher", [] {
    BeginGame();
    do Moment::Frames(1);
    while (!AsyncInitService::Current() || AsyncInitService::Current()->GetTotalProgress() < 0.7F);
    Scene::Root().Find("SplashScreen")->Destroy();
});

// A save that can't be read was put aside.
const Moment began_anew("began-anew", [] {
    static const TempFolder saves;
    Files::SetDataFolder(saves.path);
    ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID)->Save("no island");
    ApplicationInitializer::Launch();
    RunUntilOpen();
    Moment::Frames(60);
});
}  // namespace
