// Moves of the board's camera that the game makes by itself wait for a calm moment, so that they never disturb the
// player. Only one waits at a time: a more important one takes its place, all others are dropped. None moves the board
// under a finger: one that is down holds it back, one that comes down stops it. And none goes to show what the player
// sees well already, as she may be reaching for it: unless it is in sight, a hint comes to the middle of the screen
// (SafeQueuePriority::CAMERA_MOVE_HINT), or only just into sight where a nudge is enough, as a reward always does
// (CAMERA_MOVE_REWARD).
#pragma once
#include "core/board_position.h"
#include "engine/base/ease.h"
#include "engine/base/geometry.h"
#include "engine/base/later.h"

struct CameraMoveOptions {
    double duration = 1;
    bool isAllLock = false;  // not at all while anybody holds the camera now
    double after = 0;        // seconds that pass first, at least
    bool nudge = false;      // only just into sight, while what she looks at stays there as well
    Ease::Fn ease = Ease::InOutSine;
};

struct QueuedCamera {
    // Priorities stand in SafeQueuePriority. `onComplete` comes when the camera has arrived: never, when it is dropped,
    // held at its moment, or stopped.
    static void CameraMove(int priority, Vec2 position, CameraMoveOptions options = {}, Later<> onComplete = {});
    static void CameraMove(int priority, BoardPosition cell, CameraMoveOptions options = {}, Later<> onComplete = {});
    // All that have room there, the first for sure.
    static void ShowRewards(const std::vector<BoardPosition>& cells);
    static void ShowRewards(const std::vector<Vec2>& places, const CameraMoveOptions& options);
};
