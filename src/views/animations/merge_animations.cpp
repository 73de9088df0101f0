#include "views/animations/merge_animations.h"
#include "board/board_controller.h"
#include "render/board_renderer.h"

bool AnimationStartAction::PerformAction(BoardController& board) {
    board.RendererContext()->AddAnimationToQueue(Animation);
    return true;
}
