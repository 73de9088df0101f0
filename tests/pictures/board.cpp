// Sights of the board, as the player sees it.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/app/moment.h"
#include "engine/ui/touch.h"
#include "pictures/island.h"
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
// Four or two of a kind, and one more to drag onto them.
constexpr BoardPosition kMore{23, 12, 1}, kGroup{21, 15, 1};
void OpenWith(int together) {
    Open();
    std::vector<BoardPosition> cells{kMore, kGroup, {22, 15, 1}, {21, 16, 1}, {22, 16, 1}};
    cells.resize(static_cast<std::size_t>(together) + 1);
    PutPieces({{"B2", cells}});
}
const Moment hover("hover", [] {
    OpenWith(2);
    Drag(kMore, kGroup);
    Moment::Frames(20);
});
void Merge(int together, int frames) {
    OpenWith(together);
    Drag(kMore, kGroup);
    Touch::Up(0, Pixel(kGroup, 0.5F));
    Moment::Frames(frames);
}
const Moment merging("merging", [] { Merge(2, 5); });
const Moment merged_five("merged-five", [] { Merge(4, 62); });
}  // namespace
