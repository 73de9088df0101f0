// Sights of the board, as the player sees it.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/app/moment.h"
#include "engine/ui/touch.h"
#include "support/opened_game.h"

namespace {
void Open() {
    OpenGame();
    Moment::Frames(120);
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

const Moment start("start", [] { Open(); });
const Moment arriving("arriving", [] {
    OpenGame();
    Moment::Frames(12);
});
const Moment hover("hover", [] {
    Open();
    Drag({23, 12, 1}, {21, 15, 1});
    Moment::Frames(20);
});
void Merge(BoardPosition from, BoardPosition to, int frames) {
    Open();
    Drag(from, to);
    Touch::Up(0, Pixel(to, 0.5F));
    Moment::Frames(frames);
}
const Moment merging("merging", [] { Merge({23, 12, 1}, {21, 15, 1}, 5); });
const Moment merged_five("merged-five", [] { Merge({19, 18, 1}, {21, 18, 1}, 62); });
}  // namespace
