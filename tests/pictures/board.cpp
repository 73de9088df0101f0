// Sights of the board, as the player sees it.
#include "app/application_initializer.h"
#include "app/playground.h"
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "engine/app/moment.h"
#include "engine/system/files.h"
#include "engine/ui/touch.h"
#include "render/camera_manipulator.h"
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

// The player's finger on the screen. A piece hangs half a unit above the fingertip.
Vec2 Pixel(BoardPosition cell, float below = 0) {
    const auto definition = BoardService::Current()->FirstBoard()->BoardDef();
    return definition->ViewCamera->ToScreen(definition->GetPiecePosition(cell.X, cell.Y) - Vec3{0, below});
}
void Drag(BoardPosition from, BoardPosition to) {
    const Vec2 start = Pixel(from), end = Pixel(to, 0.5F);
    Touch::Down(0, start);
    for (int step = 1; step <= 12; ++step) {
        Moment::Frames(1);
        Touch::Move(0, start + (end - start) * (step / 12.0));
    }
    Moment::Frames(1);
}

const Moment start("start", [] { OpenGame(); });
const Moment hover("hover", [] {
    OpenGame();
    Drag({23, 12, 1}, {21, 15, 1});
    Moment::Frames(20);
});
const Moment event("event1", [] {
    OpenGame();
    ReloadScene("event1");
    Moment::Frames(200);
});

void Merge(BoardPosition from, BoardPosition to, int frames) {
    OpenGame();
    Drag(from, to);
    Touch::Up(0, Pixel(to, 0.5F));
    Moment::Frames(frames);
}
const Moment merging("merging", [] { Merge({23, 12, 1}, {21, 15, 1}, 7); });
const Moment merged_five("merged-five", [] { Merge({19, 18, 1}, {21, 18, 1}, 62); });
}  // namespace
