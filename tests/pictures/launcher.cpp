#include "core/async_init.h"
#include "engine/app/moment.h"
#include "support/opened_game.h"
#include "ui/ui_manager.h"

namespace {
const Moment launcher("launcher", [] {
    BeginGame();
    do Moment::Frames(1);
    while (!AsyncInitService::Current() || AsyncInitService::Current()->GetTotalProgress() < 0.7F);
    EndSplash();
});

// The save file can't be read: the game sets it aside and begins anew.
const Moment began_anew("began-anew", [] {
    static const TempFolder saves;
    Files::SetDataFolder(saves.path);
    ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID)->Save("no island");
    ApplicationInitializer::Launch();
    RunUntilOpen();
    Moment::Frames(60);
});

// The save file was written by a newer version of the game.
const Moment newer_save("newer-save", [] {
    static const TempFolder saves;
    Files::SetDataFolder(saves.path);
    const auto profile = PlayedIsland();
    profile->SystemVersion = UserProfile::PROFILE_VERSION + 1;
    New<ProfileManager>(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID), profile)->SaveNow();
    ApplicationInitializer::Launch();
    Moment::Frames(120);
});
}  // namespace
