#include "render/no_board_animation_processor.h"
#include <algorithm>
#include "board/first_board.h"
#include "engine/base/holds.h"
#include "render/board_renderer.h"

bool NoBoardAnimationInProgressQueueConditionProcessorComponent::IsMet(
    const NoBoardAnimationInProgressQueueConditionComponent& condition) const {
    const auto renderer = BoardPart<BoardRenderer>();
    if (!renderer) return false;
    const auto blocks = [&](const std::shared_ptr<BoardAnimation>& animation) {
        const auto& type = typeid(*animation);
        return Holds(condition.BoardAnimations, ClassName(type));
    };
    return std::ranges::none_of(renderer->GetPerformingAnimations(), blocks) &&
           std::ranges::none_of(renderer->GetAnimationsQueue(), blocks);
}
