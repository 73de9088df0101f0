// The scenes that show what the engine can do: a full board, and a window made of templates in front of the game.
#include "engine/app/moment.h"
#include "pictures/full_board.h"
#include "pictures/templates.h"
#include "support/opened_game.h"

namespace {
const Moment board("board", [] {
    const FullBoard all;
    Moment::Frames(90);
});
const Moment window("window", [] {
    OpenGame();
    ShowWindow("hud", 30);
    ShowWindow("window");
    Moment::Frames(60);
});
}  // namespace
