#include "render/no_board_animation_processor.h"
#include <algorithm>
#include "board/board_controller.h"
#include "render/board_renderer.h"

bool NoBoardAnimationInProgressQueueConditionProcessorComponent::IsMet(
    const NoBoardAnimationInProgressQueueConditionComponent& condition) const {
    const auto boards = BoardService::Current();
    const auto board = boards ? boards->FirstBoard() : nullptr;
    const auto renderer = board ? board->GetComponent<BoardRenderer>() : nullptr;
    if (!renderer) return false;
    const auto blocks = [&](const std::shared_ptr<BoardAnimation>& animation) {
        const auto& type = typeid(*animation);
        return std::ranges::find(condition.BoardAnimations, ClassName(type)) != condition.BoardAnimations.end();
    };
    return std::ranges::none_of(renderer->GetPerformingAnimations(), blocks) &&
           std::ranges::none_of(renderer->GetAnimationsQueue(), blocks);
}
