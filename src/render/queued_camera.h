// Camera moves that the game makes by itself. So that a move doesn't disturb the player, it waits until no window is
// open, no fog is being cleared and no merge is running (ui/safe_queue.h). If the camera is locked by then, or a finger
// is on the board, the move is dropped. If a finger comes down during the move, the camera stops.
//
// Only one move can wait. A new move replaces it if the new one has a higher priority, and is ignored otherwise.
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
