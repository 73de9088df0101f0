#include "render/queued_camera.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/ui/touch.h"
#include "ui/safe_queue.h"

namespace {
constexpr const char* kId = "CameraMoveTo";

Handle<BoardController> Board() {
    const auto boards = BoardService::Current();
    return boards ? boards->FirstBoard() : nullptr;
}
}  // namespace

void QueuedCamera::CameraMove(int priority, Vec2 position, CameraMoveOptions options, Later<> onComplete) {
    const auto board = Board();
    const auto queue = QueueService::Current();
    if (!board || !queue || (options.isAllLock && board->BoardDef()->ViewCamera->CameraMove.IsLocked())) return;
    if (const auto waiting = queue->GetActionById(kId); waiting && waiting->Priority >= priority) return;
    DefaultSafeQueueBuilder::BuildAndRun(
        kId, priority, true,
        {board.Get(), [board, position, options, onComplete] {
             const auto camera = board->BoardDef()->ViewCamera;
             if (camera->FingerCount() > 0 || camera->CameraMove.IsLocked()) return;
             camera->StopMoving();
             const auto way = New<Object>();  // ends with the move
             Touch::OnDown.Connect(way.get(), [camera](const Finger& finger) {
                 if (!finger.began_over_ui) camera->StopMoving();  // she aims at what she sees
             });
             camera->MoveTo(position, options.duration, options.ease, Always{[way, onComplete] { onComplete(); }});
         }});
}
void QueuedCamera::CameraMove(int priority, BoardPosition cell, CameraMoveOptions options, Later<> onComplete) {
    if (const auto board = Board())
        CameraMove(priority, board->BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y).Flat(), options,
                   std::move(onComplete));
}
