#include "render/queued_camera.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "render/board_hand.h"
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
             // A press that may still become a drag doesn't hold it back.
             if (camera->CameraMove.IsHeldByOthersThan(board->GetComponent<BoardHand>()->PressLock())) return;
             camera->StopMoving();
             camera->MoveTo(position, options.duration, options.ease, onComplete);
         }});
}
void QueuedCamera::CameraMove(int priority, BoardPosition cell, CameraMoveOptions options, Later<> onComplete) {
    if (const auto board = Board())
        CameraMove(priority, board->BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y).Flat(), options,
                   std::move(onComplete));
}
