#include "render/custom_touchables.h"
#include "render/board_element_view.h"

Handle<ICustomTouchableBoardObject> CustomTouchableBoardObjectLogicComponent::Find(BoardElementView& view) const {
    const auto* touched = dynamic_cast<ICustomTouchableBoardObject*>(&view);
    for (const auto& known : views_)
        if (touched && known == touched) return known;
    return nullptr;
}
