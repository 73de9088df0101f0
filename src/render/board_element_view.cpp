#include "render/board_element_view.h"

void BoardElementView::SyncRendererLayers(BoardPosition position) {
    const auto& at = Where()->Position();
    Where()->SetPosition({at.x, at.y, -0.1f * static_cast<float>(position.Z)});
}
