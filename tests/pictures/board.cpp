// Moments for screenshots: the board while the player drags and merges pieces.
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

// A point on the screen: the middle of a cell, or `below` world units under it. A dragged piece is shown half a unit
// above the fingertip.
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
// The player drags a piece from kMore onto a group of two or four pieces of the same type, which begins at kGroup.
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
