// Camera moves that the game makes by itself. They wait for a calm moment (ui/safe_queue.h), so that they don't disturb
// the player. Only one move can wait: a new one replaces it if its priority is higher, and is ignored otherwise. A move
// is dropped if a finger is on the board or the camera is locked when the moment comes. A move stops when a finger
// comes down.
//
// Hints (SafeQueuePriority::CAMERA_MOVE_HINT) and rewards (CAMERA_MOVE_REWARD) don't move the camera if the target is
// visible already, because the player may be reaching for it. Otherwise, a hint moves the target to the middle of the
// screen, and a reward only just into view.
#pragma once
#include "core/board_position.h"
#include "engine/base/ease.h"
#include "engine/base/geometry.h"
#include "engine/base/later.h"

struct CameraMoveOptions {
    double duration = 1;
    bool isAllLock = false;  // True: ignore the call if the camera is locked now.
    double after = 0;        // Minimum delay, in seconds.
    // True: moves the target only just into view, so that the player still sees what they were looking at. A distant
    // target moves to the middle of the screen, as usual.
    bool nudge = false;
    Ease::Fn ease = Ease::InOutSine;
};

struct QueuedCamera {
    // `priority`: see SafeQueuePriority. `onComplete` is called when the camera has arrived, or if a hint or reward is
    // visible already. It isn't called if the move is ignored, dropped or stopped.
    static void CameraMove(int priority, Vec2 position, CameraMoveOptions options = {}, Later<> onComplete = {});
    static void CameraMove(int priority, BoardPosition cell, CameraMoveOptions options = {}, Later<> onComplete = {});
    // Shows as many of these places as fit on the screen, the first one in any case.
    static void ShowRewards(const std::vector<BoardPosition>& cells);
    static void ShowRewards(const std::vector<Vec2>& places, const CameraMoveOptions& options);
};
