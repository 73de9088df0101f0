#include "render/board_camera.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "core/data_mapper.h"
#include "engine/scene/frame.h"
#include "engine/scene/tween.h"
#include "engine/ui/touch.h"
#include "render/board_renderer.h"
#include "ui/ui_manager.h"
#include "views/piece_board_element_view.h"

namespace {
// The share of a way that is gone after some time, whatever the rate of frames.
float ShareGone(float dampening, float seconds) { return 1 - std::exp(-dampening * seconds); }

std::vector<const Finger*> BoardFingers() {
    auto fingers = Touch::Fingers();
    std::erase_if(fingers, [](auto* finger) { return finger->began_over_ui; });
    return fingers;
}

// Views whose picture is under that point. Those in front of its cell may reach up to it.
std::vector<Handle<BoardElementView>> ViewsAt(Vec2 point) {
    std::vector<Handle<BoardElementView>> views;
    const auto board = BoardService::Current() ? BoardService::Current()->FirstBoard() : nullptr;
    if (!board || !board->BoardDef()->SectorsGridView) return views;
    constexpr int kReach = 4;
    const auto cell = board->BoardDef()->GetSectorPosition(point).SetZ(BoardLayer::Piece);
    for (const auto& at : BoardPosition::GetRect(cell.Shifted(-1, -kReach), kReach + 2, kReach + 2))
        if (auto* view = dynamic_cast<PieceBoardElementView*>(board->RendererContext()->GetElementAt(at).Get()))
            if (at == cell || view->Covers(point)) views.emplace_back(view);
    return views;
}
}  // namespace

void CameraSettings::Describe(Members& m) {
    m("NearestZoom", NearestZoom)("FarthestZoom", FarthestZoom)("StartZoom", StartZoom)("SmoothTime", SmoothTime);
    m("DragDampening", DragDampening)("GlideDampening", GlideDampening)("ZoomDampening", ZoomDampening);
    m("EdgeBand", EdgeBand)("EdgeSpeed", EdgeSpeed)("Margin", Margin);
}

void BoardCamera::OnCreated() {
    if (auto read = ResourceConfigDataMapper("qv/camera.data").LoadData<CameraSettings>()) settings_ = *read;
    else LogBook::Error(read.error());
    camera_ = Where()->GetOrAdd<Camera>();
    camera_->size = zoom_ = settings_.StartZoom;
}

void BoardCamera::OnEnabled() {
    Touch::OnDown.Connect(this, [this](const Finger& finger) { Hear(finger, &ITouchRegionListener::OnDown); });
    Touch::OnHeld.Connect(this, [this](const Finger& finger) { Hear(finger, &ITouchRegionListener::OnSet); });
    Touch::OnUp.Connect(this, [this](const Finger& finger) { Hear(finger, &ITouchRegionListener::OnUp); });
    Touch::OnTap.Connect(this, [this](const Finger& finger) { Hear(finger, &ITouchRegionListener::OnTap); });
}
void BoardCamera::OnDisabled() {
    for (auto* signal : {&Touch::OnDown, &Touch::OnHeld, &Touch::OnUp, &Touch::OnTap}) signal->Disconnect(this);
}

bool BoardCamera::IsBlockedByUI() const {
    const auto ui = UIService::Current();
    return ui && std::ranges::any_of(ui->ShowedWindows(), [](auto& window) {
        return std::ranges::find(UIWindowType::IgnoredWindows, window) == UIWindowType::IgnoredWindows.end();
    });
}

// A finger that lifts is always heard: whatever it held must end.
void BoardCamera::Hear(const Finger& finger, Event event) {
    if (event != &ITouchRegionListener::OnUp && (finger.over_ui || finger.began_over_ui || IsBlockedByUI())) return;
    const Vec2 at = ToWorld(finger.at);
    touchable_ = ViewsAt(at);
    Tell(event, ToWorld(finger.from), at);
}

int BoardCamera::FingerCount() const { return static_cast<int>(Touch::Fingers().size()); }

void BoardCamera::SetPosition(Vec2 world) {
    rest_ = {};
    Where()->SetPosition({world.x, world.y, Where()->Position().z});
}

void BoardCamera::SetClampRegion(const Rect& ground) { region_ = ground.Grown(settings_.Margin, settings_.Margin); }

float BoardCamera::FarthestZoom() const {
    const Vec2 size = region_.Size();
    return std::min({settings_.FarthestZoom, size.y / 2, size.x / 2 * Drawing::screen.y / Drawing::screen.x});
}

Vec2 BoardCamera::Clamped(Vec2 at) const {
    const Vec2 half = (camera_->ToWorld(Drawing::screen) - camera_->ToWorld({})) * 0.5;
    for (const int axis : {0, 1}) {
        const float low = region_.Low()[axis] + half[axis], high = region_.High()[axis] - half[axis];
        at[axis] = low > high ? (low + high) / 2 : std::clamp(at[axis], low, high);
    }
    return at;
}

void BoardCamera::LateUpdate() {
    const auto seconds = static_cast<float>(Clock::RealDelta());
    if (seconds <= 0) return;
    if (!animating_ && !IsBlockedByUI()) {
        Pinch(seconds);
        if (!CameraMove.IsLocked()) Drag(seconds);
        else ScrollAtEdge(seconds);
    }
    const Vec2 at = Where()->Position().Flat(), inside = Clamped(at);
    if ((inside - at).Length() > 1e-4F) Where()->SetPosition({inside.x, inside.y, Where()->Position().z});
}

void BoardCamera::Drag(float seconds) {
    const auto fingers = BoardFingers();
    const Vec2 at = Where()->Position().Flat();
    if (fingers.size() == 1) rest_ = rest_ - (ToWorld(fingers[0]->at) - ToWorld(fingers[0]->at - fingers[0]->moved));
    if (rest_.Length() < 1e-3F) return void(rest_ = {});
    rest_ = Clamped(at + rest_) - at;  // so that it slows down before the edge
    const Vec2 step = rest_ * ShareGone(fingers.empty() ? settings_.GlideDampening : settings_.DragDampening, seconds);
    Where()->SetPosition({at.x + step.x, at.y + step.y, Where()->Position().z});
    rest_ = rest_ - step;
}

void BoardCamera::Pinch(float seconds) {
    zoom_ = std::max(std::min(zoom_ * Touch::Pinch(), FarthestZoom()), settings_.NearestZoom);
    if (std::abs(camera_->size - zoom_) < 1e-3F) return;
    const Vec2 middle = Touch::PinchMiddle(), before = ToWorld(middle);
    camera_->size = std::lerp(camera_->size, zoom_, ShareGone(settings_.ZoomDampening, seconds));
    const Vec2 at = Where()->Position().Flat() + before - ToWorld(middle);
    Where()->SetPosition({at.x, at.y, Where()->Position().z});
}

void BoardCamera::ScrollAtEdge(float seconds) {
    const auto fingers = BoardFingers();
    if (fingers.size() != 1 || fingers[0]->over_ui || !fingers[0]->dragging) return;
    const Vec2 finger = fingers[0]->at, size = Drawing::screen;
    const float band = size.y * settings_.EdgeBand;
    const float inward = std::min({finger.x, finger.y, size.x - finger.x, size.y - finger.y});
    if (inward >= band) return;
    const Vec2 way = finger - size * 0.5, at = Where()->Position().Flat();
    const float speed = settings_.EdgeSpeed * (1 - std::max(inward, 0.0F) / band);
    const Vec2 to = Clamped(at + way * (speed * seconds / std::max(way.Length(), 1.0F)));
    Where()->SetPosition({to.x, to.y, Where()->Position().z});
}

void BoardCamera::MoveTo(Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete) {
    if (std::exchange(animating_, true)) return;
    rest_ = {};
    const Vec2 from = Where()->Position().Flat();
    Tween(this)
        .Append(::Count(from, to, seconds, [this](Vec2 at) { SetPosition(at); }).Ease(ease))
        .OnComplete([this, onComplete] {
            animating_ = false;
            onComplete();
        });
}

void BoardCamera::ZoomTo(float zoomPercent, Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete) {
    if (animating_) return;
    const float zoom = std::lerp(settings_.NearestZoom, FarthestZoom(), std::clamp(zoomPercent, 0.0F, 1.0F));
    Tween(this).Append(::Count(camera_->size, zoom, seconds, [this](float size) { camera_->size = zoom_ = size; }).Ease(ease));
    MoveTo(to, seconds, ease, std::move(onComplete));
}

void BoardCamera::StopMoving() {
    Tween::Kill(this);
    animating_ = false;
    rest_ = {};
    zoom_ = camera_->size;
}
