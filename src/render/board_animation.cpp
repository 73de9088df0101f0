#include "render/board_renderer.h"

void BoardAnimation::CompleteAnimation(BoardRenderer& context) {
    const auto keep = Share(this);
    OnComplete(*this);
    context.CompleteAnimation(*this);
}
