// Starts the game on an island that was played for a while, with saves of its own, and steps frames until the player
// sees the board.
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
// Answers how many frames it took. Quests begin and end without a word, unless a test wants to hear them.
inline int RunUntilOpen(bool talks = false) {
    QuestDialogs::IsEnabled = talks;
    for (int frame = 1; frame < 600; ++frame) {
        Frame::Step(1.0 / 60);
        if (IsGameOpen()) return frame;
    }
    throw std::runtime_error("the game doesn't open");
}
inline void BeginGame(const std::shared_ptr<UserProfile>& profile = PlayedIsland()) {
    static std::optional<TempFolder> saves;
    saves.emplace();
    Files::SetDataFolder(saves->path);
    if (profile)
        New<ProfileManager>(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID), profile)
            ->UploadCurrentProfile(BackendUploadMode::NoUpload);
    if (const auto boards = BoardService::Current()) boards->Cleanup();  // of a game that still runs, as at a reload
    ApplicationInitializer::Launch();
}
inline void EndSplash() {  // the first picture, which may be gone by itself
    if (auto* splash = Scene::Root().Find("SplashScreen")) splash->Destroy();
}
inline int OpenGame(const std::shared_ptr<UserProfile>& profile = PlayedIsland()) {
    BeginGame(profile);
    return RunUntilOpen();
}

// Somebody calls, and the player is back after some seconds.
inline void PutAside(double seconds) {
    auto& game = *Scene::Root().GetBelow<ApplicationInitializer>();
    Touch::CancelAll();
    game.OnApplicationPause(true);
    DeviceClock::Step(TimeSpan::Of(seconds));
    game.OnApplicationPause(false);
}

// The program ends all of a sudden, after a save, and begins again.
inline void EndSuddenly() {
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    EndGame();
    ApplicationInitializer::Launch();
    RunUntilOpen();
}
