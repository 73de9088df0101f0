#include "render/queued_camera.h"
#include <algorithm>
#include <ranges>
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "core/queue_conditions.h"
#include "engine/ui/touch.h"
#include "ui/safe_queue.h"

namespace {
constexpr const char* kId = "CameraMoveTo";

// Returns how far the camera must move to show these places, in pixels. (0, 0) if they are visible. Hints need extra
// space above, because a question may appear there. With `is_nudged`, the places mustn't end up behind the buttons at
// the lower edge.
Vec2 OutOfSight(const CameraManipulator& camera, const std::vector<Vec2>& places, bool is_hint, bool is_nudged) {
    constexpr float kAbove = 0.14F, kBeside = 0.08F, kButtons = 0.23F;  // As fractions of the screen's height.
    const float high = camera.ScreenSize().y;
    Rect sight = camera.UncoveredArea().Grown(-kBeside * high, -kBeside * high);
    if (is_hint) sight.top -= (kAbove - kBeside) * high;
    if (is_nudged) sight.bottom += (kButtons - kBeside) * high;
    Vec2 out;
    // In reverse, so that the first place is visible even if there isn't room for all.
    for (const Vec2 place : places | std::views::reverse) {
        const Vec2 at = camera.ToScreen(place) - out;
        for (const int axis : {0, 1})
            out[axis] += at[axis] - std::max(sight.Low()[axis], std::min(at[axis], sight.High()[axis]));
    }
    return out;
}

void Go(const BoardController& board, Vec2 to, const CameraMoveOptions& options, const Later<>& then) {
    const auto camera = board.BoardDef()->ViewCamera;
    if (camera->FingerCount() > 0 || camera->CameraMove.IsLocked()) return;
    camera->StopMoving();
    Connection stop = Touch::OnDown.Connect(camera.Get(), [camera](const Finger& finger) {
        // Stop when a finger comes down: the player is aiming at something visible, which mustn't move away.
        if (!finger.began_over_ui && !finger.hasty) camera->StopMoving();
    });
    // Captured by the callback below, so that the connection ends with the move.
    const auto way = std::make_shared<Connection>(std::move(stop));
    camera->MoveTo(to, options.duration, options.ease, Always{[way, then] { then(); }});
}
Vec2 PlaceOf(const BoardController& board, BoardPosition cell) {
    return board.BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y).Flat();
}

void Move(int priority, const std::vector<Vec2>& places, const CameraMoveOptions& options, const Later<>& then) {
    const auto board = FirstBoard();
    const auto queue = QueueService::Current();
    if (!board || !queue || (options.isAllLock && board->BoardDef()->ViewCamera->CameraMove.IsLocked())) return;
    if (const auto waiting = queue->GetActionById(kId); waiting && waiting->Priority >= priority) return;
    const auto go = [=] {
        const auto camera = board->BoardDef()->ViewCamera;
        const bool hint = priority == SafeQueuePriority::CAMERA_MOVE_HINT;
        const bool reward = priority == SafeQueuePriority::CAMERA_MOVE_REWARD;
        const Vec2 out = OutOfSight(*camera, places, hint, options.nudge);
        if ((hint || reward) && out.Length() < 1) return then();
        const Vec2 middle = camera->ScreenSize() * 0.5;
        const bool near = std::abs(out.x) < middle.x && std::abs(out.y) < middle.y;
        Go(*board, reward || (options.nudge && near) ? camera->ToWorld(middle + out) : places.front(), options, then);
    };
    const auto move = DefaultSafeQueueBuilder::Build(kId, priority, {board.Get(), go}, WaitForRest::No);
    // A reward may come from a tap: wait a moment, because the player may be about to tap a second time.
    const double twice = priority == SafeQueuePriority::CAMERA_MOVE_REWARD ? 0.4 : 0;
    move->AddCondition(ElapsedTimeQueueConditionComponent(std::max(options.after, twice)));
    queue->AddAction(move, true);
}
}  // namespace

void QueuedCamera::CameraMove(int priority, Vec2 position, CameraMoveOptions options, Later<> onComplete) {
    Move(priority, {position}, options, onComplete);
}
void QueuedCamera::CameraMove(int priority, BoardPosition cell, CameraMoveOptions options, Later<> onComplete) {
    if (const auto board = FirstBoard()) Move(priority, {PlaceOf(*board, cell)}, options, onComplete);
}
void QueuedCamera::ShowRewards(const std::vector<Vec2>& places, const CameraMoveOptions& options) {
    if (!places.empty()) Move(SafeQueuePriority::CAMERA_MOVE_REWARD, places, options, {});
}
void QueuedCamera::ShowRewards(const std::vector<BoardPosition>& cells) {
    std::vector<Vec2> places;
    if (const auto board = FirstBoard())
        for (const auto& cell : cells) places.push_back(PlaceOf(*board, cell));
    ShowRewards(places, {.isAllLock = true});
}
