// Sights of the board, as the player sees it.
#include "app/application_initializer.h"
#include "app/playground.h"
#include "board/board_controller.h"
#include "engine/app/moment.h"
#include "engine/system/files.h"
#include "support/temp_folder.h"
#include "ui/ui_manager.h"

namespace {
// Starts the game and waits until it is open.
void OpenGame() {
    static const TempFolder saves;
    Files::SetDataFolder(saves.path);
    Playground::Enter();
    ApplicationInitializer::Launch();
    for (int frame = 0; frame < 600; ++frame) {
        Moment::Frames(1);
        const auto ui = UIService::Current();
        if (ui && ui->IsShown("MainWindow") && !ui->IsShown("LauncherWindow")) break;
    }
    Moment::Frames(60);
}

const Moment start("start", [] { OpenGame(); });
}  // namespace
