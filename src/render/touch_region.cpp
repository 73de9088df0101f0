#include "render/touch_region.h"
#include "engine/scene/fields.h"
#include "render/board_element_view.h"

static const InTemplates<TouchRegion> registered("TouchRegion");

void TouchRegion::Area::Describe(Fields<Area>& f) { f.Field("middle", &Area::middle).Field("size", &Area::size); }
void TouchRegion::Describe(Fields<TouchRegion>& f) { f.Field("areas", &TouchRegion::areas_); }

Handle<BoardElementView> TouchRegion::View() const { return Owner()->GetAbove<BoardElementView>(); }

Rect TouchRegion::GetWorldRect(const Area& area) const {
    const Vec2 middle = Owner()->WorldPosition().Flat() + area.middle, half = area.size * 0.5;
    return Rect::Of(middle - half, middle + half);
}

bool TouchRegion::IsTouchableAt(Vec2 world, TouchPhase phase) {
    return std::ranges::any_of(areas_, [&](auto& area) {
        if (phase == TouchPhase::Down) pressed_ = GetWorldRect(area);
        return pressed_.Has(world);
    });
}

void TouchRegion::OnEnabled() { enabled_.push_back(this); }
void TouchRegion::OnDisabled() { std::erase(enabled_, this); }

std::vector<Handle<BoardElementView>> TouchRegion::ViewsAt(Vec2 world, TouchPhase phase) {
    std::erase_if(enabled_, [](auto& region) { return !region; });
    std::vector<Handle<BoardElementView>> views;
    for (auto region = enabled_.rbegin(); region != enabled_.rend(); ++region)
        if ((*region)->IsTouchableAt(world, phase) && (*region)->View()) views.push_back((*region)->View());
    return views;
}
