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
    OpenGame(nullptr);
    const auto game = New<ProfileManager>(nullptr, DefaultProfileBuilder::Create());
    game->SetBeganAnew();
    game->TellBeganAnew();
    Moment::Frames(60);
});
}  // namespace
