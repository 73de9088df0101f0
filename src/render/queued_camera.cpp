#include "render/queued_camera.h"
#include <algorithm>
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "core/queue_conditions.h"
#include "engine/ui/touch.h"
#include "ui/safe_queue.h"

namespace {
constexpr const char* kId = "CameraMoveTo";

// With room for what is asked above it.
bool IsSeenWell(const CameraManipulator& camera, Vec2 at) {
    constexpr float kAbove = 0.14F, kBeside = 0.08F;  // of the screen's height
    const float high = camera.ScreenSize().y;
    Rect free = camera.Uncovered().Grown(-kBeside * high, -kBeside * high);
    free.top -= (kAbove - kBeside) * high;
    return free.Has(camera.ToScreen(at));
}

void Go(const BoardController& board, Vec2 to, const CameraMoveOptions& options, const Later<>& then) {
    const auto camera = board.BoardDef()->ViewCamera;
    if (camera->FingerCount() > 0 || camera->CameraMove.IsLocked()) return;
    camera->StopMoving();
    Connection stop = Touch::OnDown.Connect(camera.Get(), [camera](const Finger& finger) {
        if (!finger.began_over_ui) camera->StopMoving();  // she aims at what she sees
    });
    const auto way = std::make_shared<Connection>(std::move(stop));  // ends with the move
    camera->MoveTo(to, options.duration, options.ease, Always{[way, then] { then(); }});
}
}  // namespace

void QueuedCamera::CameraMove(int priority, Vec2 position, CameraMoveOptions options, Later<> onComplete) {
    const auto board = FirstBoard();
    const auto queue = QueueService::Current();
    if (!board || !queue || (options.isAllLock && board->BoardDef()->ViewCamera->CameraMove.IsLocked())) return;
    if (const auto waiting = queue->GetActionById(kId); waiting && waiting->Priority >= priority) return;
    const auto move = DefaultSafeQueueBuilder::Build(kId, priority,
                                                     {board.Get(),
                                                      [=] {
                                                          const auto camera = board->BoardDef()->ViewCamera;
                                                          const bool shows =
                                                              priority == SafeQueuePriority::CAMERA_MOVE_HINT ||
                                                              priority == SafeQueuePriority::CAMERA_MOVE_REWARD;
                                                          if (shows && IsSeenWell(*camera, position))
                                                              return onComplete();
                                                          Go(*board, position, options, onComplete);
                                                      }},
                                                     Hands::MayPlay);
    const double twice = priority == SafeQueuePriority::CAMERA_MOVE_REWARD ? 0.4 : 0;  // she may have tapped for it
    move->AddCondition(ElapsedTimeQueueConditionComponent(std::max(options.after, twice)));
    queue->AddAction(move, true);
}
void QueuedCamera::CameraMove(int priority, BoardPosition cell, CameraMoveOptions options, Later<> onComplete) {
    if (const auto board = FirstBoard())
        CameraMove(priority, board->BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y).Flat(), options,
                   std::move(onComplete));
}
