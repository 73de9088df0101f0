// Moments for screenshots: the island of a new player after some minutes. A simulated player plays until then.
#include "robot/player.h"
#include "engine/app/application.h"
#include "engine/app/moment.h"
#include "engine/system/time.h"
#include "support/opened_game.h"
#include "ui/ui_manager.h"

namespace {
void PlayFor(double minutes) {
    Random::Shared() = Random(1);
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
    BeginGame(nullptr);
    RunUntilOpen(true);
    Player player;
    player.Frames = [](double seconds) { Application::Skip(1, seconds); };
    player.Play(minutes * 60);
    for (int i = 0; i < 30 && UIService::Current()->IsAnyOpen(); ++i) player.Play(1);
}
const Moment two("after-two-minutes", [] { PlayFor(2); });
const Moment ten("after-ten-minutes", [] { PlayFor(10); });
}  // namespace
