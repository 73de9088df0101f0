// Opens the whole game in a test, with a save folder of its own, and runs frames until the player sees the board.
//     OpenGame();         // On the island of played_island.h.
//     OpenGame(profile);  // With this save. Null: a new game.
#pragma once
#include <optional>
#include "app/application_initializer.h"
#include "board/board_controller.h"
#include "engine/scene/frame.h"
#include "engine/system/files.h"
#include "engine/system/time.h"
#include "engine/ui/touch.h"
#include "profile/profile_manager.h"
#include "profile/profile_slots.h"
#include "quests/quest_dialogs.h"
#include "support/game_end.h"
#include "support/played_island.h"
#include "support/temp_folder.h"
#include "ui/ui_manager.h"

inline bool IsGameOpen() {
    const auto ui = UIService::Current();
    return ui && ui->IsShown("MainWindow") && !ui->IsShown("LauncherWindow");
}
// Returns the number of frames that it took. `talks`: show the dialogs at the start and end of quests.
inline int RunUntilOpen(bool talks = false) {
    QuestDialogs::IsEnabled = talks;
    for (int frame = 1; frame < 600; ++frame) {
        Frame::Step(1.0 / 60);
        if (IsGameOpen()) return frame;
    }
    throw std::runtime_error("the main screen hasn't opened after 600 frames");
}
inline void BeginGame(const std::shared_ptr<UserProfile>& profile = PlayedIsland()) {
    static std::optional<TempFolder> saves;
    saves.emplace();
    Files::SetDataFolder(saves->path);
    if (profile)
        New<ProfileManager>(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID), profile)
            ->UploadCurrentProfile(BackendUploadMode::NoUpload);
    // Ends the board of a game that is still running, as a reload does.
    if (const auto boards = BoardService::Current()) boards->Cleanup();
    ApplicationInitializer::Launch();
}
inline void EndSplash() {  // Removes the splash screen, if it is still there.
    if (auto* splash = Scene::Root().Find("SplashScreen")) splash->Destroy();
}
inline int OpenGame(const std::shared_ptr<UserProfile>& profile = PlayedIsland()) {
    BeginGame(profile);
    return RunUntilOpen();
}

// Puts the game into the background for some seconds, as a phone call does.
inline void PauseGameFor(double seconds) {
    auto& game = *Scene::Root().GetBelow<ApplicationInitializer>();
    Touch::CancelAll();
    game.OnApplicationPause(true);
    DeviceClock::Step(TimeSpan::Of(seconds));
    game.OnApplicationPause(false);
}

// Saves, ends the game without any further saving, and starts it again.
inline void SaveAndRestart() {
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    EndGame();
    ApplicationInitializer::Launch();
    RunUntilOpen();
}
