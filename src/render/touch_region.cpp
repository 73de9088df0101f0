#include "render/touch_region.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/scene/fields.h"
#include "render/board_element_view.h"

static const InTemplates<TouchRegion> registered("TouchRegion");

void TouchRegion::Area::Describe(Fields<Area>& f) { f.Field("middle", &Area::middle).Field("size", &Area::size); }
void TouchRegion::Describe(Fields<TouchRegion>& f) { f.Field("areas", &TouchRegion::areas_); }

Handle<BoardElementView> TouchRegion::GetContext() const { return Where()->GetAbove<BoardElementView>(); }

Rect TouchRegion::GetWorldRect(const Area& area) const {
    const Vec2 middle = Where()->WorldPosition().Flat() + area.middle, half = area.size * 0.5;
    return Rect::Of(middle - half, middle + half);
}

bool TouchRegion::IsTouchableAt(Vec2 world, TouchPhase phase) {
    return std::ranges::any_of(areas_, [&](auto& area) {
        if (phase == TouchPhase::Down) pressed_ = GetWorldRect(area);
        return pressed_.Has(world);
    });
}

void TouchRegion::OnEnabled() {
    const auto board = BoardService::Current() ? BoardService::Current()->FirstBoard() : nullptr;
    camera_ = board ? board->BoardDef()->ViewCamera : nullptr;
    if (camera_) camera_->RegisterTouchableListener(this);
}
void TouchRegion::OnDisabled() {
    if (camera_) camera_->UnRegisterTouchableListener(this);
}
