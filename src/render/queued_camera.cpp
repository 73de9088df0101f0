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

// How far these are out of sight, in pixels. What a hint is about needs room for what is asked above it, and what is
// only nudged into sight mustn't stop behind the buttons at the lower edge.
Vec2 OutOfSight(const CameraManipulator& camera, const std::vector<Vec2>& places, bool is_hint, bool is_nudged) {
    constexpr float kAbove = 0.14F, kBeside = 0.08F, kButtons = 0.23F;  // of the screen's height
    const float high = camera.ScreenSize().y;
    Rect sight = camera.Uncovered().Grown(-kBeside * high, -kBeside * high);
    if (is_hint) sight.top -= (kAbove - kBeside) * high;
    if (is_nudged) sight.bottom += (kButtons - kBeside) * high;
    Vec2 out;
    for (const Vec2 place : places | std::views::reverse) {  // where there isn't room for all, the first is seen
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
        if (!finger.began_over_ui && !finger.hasty) camera->StopMoving();  // she aims at what she sees
    });
    const auto way = std::make_shared<Connection>(std::move(stop));  // ends with the move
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
    const auto move = DefaultSafeQueueBuilder::Build(kId, priority, {board.Get(), go}, Hands::MayPlay);
    const double twice = priority == SafeQueuePriority::CAMERA_MOVE_REWARD ? 0.4 : 0;  // she may have tapped for it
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
