#include "render/board_camera.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/data_mapper.h"
#include "engine/base/holds.h"
#include "engine/scene/frame.h"
#include "engine/scene/moves.h"
#include "engine/ui/touch.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "ui/ui_manager.h"

namespace {
// Exponential smoothing: returns the fraction of the remaining distance to cover within `seconds`. The resulting speed
// doesn't depend on the frame rate.
float SmoothingFraction(float dampening, float seconds) { return 1 - std::exp(-dampening * seconds); }
// True if the finger came down on a panel. Also checks `hit`, because `began_over_ui` is false for a finger that comes
// down while a piece is dragged.
bool BeganOverUi(const Finger& finger) { return finger.began_over_ui || finger.hit.Get(); }
bool IsFog(const PieceBoardElementView& view) {
    const auto piece = view.ShownPiece();
    return piece && (piece->PieceType() == PieceType::Fog || piece->PieceType() == PieceType::Mist);
}
}  // namespace

void CameraSettings::Describe(Members& m) {
    m("NearestZoom", NearestZoom)("FarthestZoom", FarthestZoom)("StartZoom", StartZoom);
    m("DragDampening", DragDampening)("GlideDampening", GlideDampening)("EdgeDampening", EdgeDampening);
    m("ZoomDampening", ZoomDampening)("EdgeBand", EdgeBand)("MouseEdgeBand", MouseEdgeBand);
    m("EdgeWait", EdgeWait)("EdgeSpeed", EdgeSpeed);
    m("LeftMargin", LeftMargin)("TopMargin", TopMargin)("RightMargin", RightMargin)("BottomMargin", BottomMargin);
}

void BoardCamera::OnCreated() {
    if (auto read = ResourceConfigDataMapper("qv/camera.data").LoadData<CameraSettings>()) settings_ = *read;
    else LogBook::Error(read.error());
    camera_ = Owner()->GetOrAdd<Camera>();
    camera_->mask = Camera::kWorld;
    tall_ = Tall();
    ShowZoom(zoom_ = settings_.StartZoom);
}

// Touch

void BoardCamera::OnEnabled() {
    Touch::OnDown.Connect(this, [this](const Finger& finger) { HandleTouch(finger, TouchPhase::Down); });
    Touch::OnHeld.Connect(this, [this](const Finger& finger) { HandleTouch(finger, TouchPhase::Held); });
    Touch::OnUp.Connect(this, [this](const Finger& finger) { HandleTouch(finger, TouchPhase::Up); });
    Touch::OnTap.Connect(this, [this](const Finger& finger) { HandleTouch(finger, TouchPhase::Tap); });
}
void BoardCamera::OnDisabled() {
    for (auto* signal : {&Touch::OnDown, &Touch::OnHeld, &Touch::OnUp, &Touch::OnTap}) signal->Disconnect(this);
}

bool BoardCamera::IsCovered() const {
    const auto ui = UIService::Current();
    return ui && ui->IsAnyOpen();
}
bool BoardCamera::IsBlocked() const { return Touches.IsLocked() || IsCovered(); }

// Passes a touch event to the board's listeners.
// OnUp is always passed on, because listeners must end what they have begun. But while a window is open, they get
// OnLost instead, so that a dragged piece isn't dropped.
// OnSet is passed on even if the finger is over a panel by now: a quick finger may get there before the drag of its
// piece has begun.
void BoardCamera::HandleTouch(const Finger& finger, TouchPhase phase) {
    static constexpr Event kEvents[]{&ITouchRegionListener::OnDown, &ITouchRegionListener::OnSet,
                                     &ITouchRegionListener::OnUp, &ITouchRegionListener::OnTap};
    if (phase == TouchPhase::Down) {
        // If a window has opened in this frame, the new finger holds no piece yet. So LateUpdate() needn't call
        // CancelTouches().
        was_covered_ = IsCovered();
        rested_ = 0;
    }
    const bool over_ui = BeganOverUi(finger) || (finger.over_ui && phase != TouchPhase::Held);
    // If the first tap of a double tap was on a panel, ignore the second tap, too. The first one may have closed the
    // panel, but the second isn't meant for the board.
    if (phase == TouchPhase::Tap) {
        const bool is_second = tapped_panel_ && finger.taps > 1;
        tapped_panel_ = over_ui || is_second;
        if (is_second) return;
    }
    if (phase != TouchPhase::Up && (over_ui || IsBlocked())) return;
    if (phase == TouchPhase::Up) StartGlide(finger);
    finger_ = finger.id;
    drags_ = finger.dragging;
    is_mouse_ = finger.is_mouse;
    is_outside_ = !finger.IsOnScreen();
    touched_at_ = ToWorld(finger.at);
    touched_regions_ = TouchRegion::ViewsAt(touched_at_, phase);
    Tell(finger.lost || IsCovered() ? &ITouchRegionListener::OnLost : kEvents[static_cast<int>(phase)],
         ToWorld(finger.from), touched_at_);
}

// Called when a window opens: a dragged piece returns to its cell.
void BoardCamera::CancelTouches() {
    for (const auto* finger : Touch::Fingers()) {
        finger_ = finger->id;
        Tell(&ITouchRegionListener::OnLost, ToWorld(finger->from), ToWorld(finger->at));
    }
}

// Called when a finger is lifted. If it was the last one and dragged the board, the board glides on at the finger's
// speed.
void BoardCamera::StartGlide(const Finger& finger) {
    if (finger.lost || BeganOverUi(finger) || !finger.dragging || FingerCount() > 0) return;
    if (IsBlocked() || CameraMove.IsLocked() || animating_ || pinching_) return;
    Follow(finger);
    glide_speed_ = ToWorld(finger.at - finger.speed) - ToWorld(finger.at);
}

// Moves the board with the finger. A thumb rolls during a tap, so the board doesn't move until the movement counts as a
// drag. Then the board catches up.
void BoardCamera::Follow(const Finger& finger) {
    way_ = way_ + finger.moved;
    if (!finger.dragging) return;
    remaining_ = remaining_ + ToWorld({}) - ToWorld(std::exchange(way_, {}));
}

// Looks for pieces in the cells in front, too, because tall ones may cover the point. If only the badge of a piece
// covers the point, the piece is left out when another one, except fog, is visible there.
std::vector<Handle<BoardElementView>> BoardCamera::ViewsAt(Vec2 point) {
    std::vector<Handle<BoardElementView>> views, badges;
    const auto board = FirstBoard();
    if (!board || !board->BoardDef()->SectorsGridView) return views;
    constexpr int kReach = 4;
    const auto cell = board->BoardDef()->GetSectorPosition(point).SetZ(BoardLayer::Piece);
    bool is_seen = false;
    for (const auto& at : BoardPosition::GetRect(cell.Shifted(-1, -kReach), kReach + 2, kReach + 2)) {
        auto* view = dynamic_cast<PieceBoardElementView*>(board->GetComponent<BoardRenderer>()->GetElementAt(at).Get());
        if (!view) continue;
        const bool shows = view->BodyCovers(point);
        is_seen |= shows && !IsFog(*view);
        const bool by_badge = at != cell && !shows && view->badge && view->badge->Covers(point);
        if ((at == cell || view->Covers(point)) && !view->Owner()->GetBelow<TouchRegion>(true))
            (by_badge ? badges : views).emplace_back(view);
    }
    if (!is_seen) views.insert(views.end(), badges.begin(), badges.end());
    // The loop may miss a piece that covers several cells, because its view is registered in only one of them.
    const auto piece = board->BoardLogic()->GetPieceAt(cell);
    const Handle<BoardElementView> large = piece && piece->Multicellular() ? piece->ActorView().Get() : nullptr;
    if (large && !Holds(views, large)) views.push_back(large);
    return views;
}
std::vector<Handle<BoardElementView>> BoardCamera::GetTouchable() const {
    auto views = touched_regions_;
    for (auto& view : ViewsAt(touched_at_)) views.push_back(view);
    return views;
}

int BoardCamera::FingerCount() const { return static_cast<int>(BoardFingers().size()); }

std::vector<const Finger*> BoardCamera::BoardFingers() const {
    if (IsBlocked()) return {};
    // A single finger on a panel of the board, such as an order, presses the panel and doesn't count. But two fingers
    // can pinch even if they came down on such panels.
    const auto is_on_panel = [this](const Finger& finger) {
        const auto* panel = finger.hit.Get();
        return panel && Touch::CameraOf(*panel->Owner()) == camera_;
    };
    std::vector<const Finger*> fingers, pinching;
    for (const auto* finger : Touch::Fingers()) {
        if (!BeganOverUi(*finger)) fingers.push_back(finger);
        if (!BeganOverUi(*finger) || is_on_panel(*finger)) pinching.push_back(finger);
    }
    return pinching.size() > 1 ? pinching : fingers;
}

// Limits of the view

Rect BoardCamera::Region() const {
    const float width = 2 * camera_->size / ease_in_scale_ * Drawing::screen.x / Drawing::screen.y;
    return {ground_.left - width * settings_.LeftMargin, ground_.bottom - width * settings_.BottomMargin,
            ground_.right + width * settings_.RightMargin, ground_.top + width * settings_.TopMargin};
}

float BoardCamera::FarthestZoom() const {
    const float tall = Drawing::screen.y / Drawing::screen.x;  // Height of the screen divided by its width.
    const Vec2 ground = ground_.Size();
    const float width = std::min(ground.x / (1 - settings_.LeftMargin - settings_.RightMargin),
                                 ground.y / (tall - settings_.TopMargin - settings_.BottomMargin));
    return std::clamp(width * tall / 2 / Tall() / ease_in_scale_, settings_.NearestZoom, settings_.FarthestZoom);
}

float BoardCamera::ZoomAt(float percent) const {
    const float zoom = std::lerp(settings_.NearestZoom, settings_.FarthestZoom, std::clamp(percent, 0.0F, 1.0F));
    return std::min(zoom, FarthestZoom());
}
float BoardCamera::GetZoomPercent() const {
    const float percent = (Zoom() - settings_.NearestZoom) / (settings_.FarthestZoom - settings_.NearestZoom);
    return std::clamp(percent, 0.0F, 1.0F);
}

Vec2 BoardCamera::Clamped(Vec2 at) const {
    const Rect region = Region();
    // Half the size of the view as it will be after EaseIn(), so that the camera doesn't shift at the end.
    const Vec2 half = (ToWorld(Drawing::screen) - ToWorld({})) * (0.5F / ease_in_scale_);
    for (const int axis : {0, 1}) {
        const float low = region.Low()[axis] + half[axis], high = region.High()[axis] - half[axis];
        at[axis] = low > high ? (low + high) / 2 : std::clamp(at[axis], low, high);
    }
    return at;
}

void BoardCamera::Place(Vec2 at) { Owner()->SetPosition({at.x, at.y, Owner()->Position().z}); }

void BoardCamera::SetPosition(Vec2 world) {
    Halt();
    Place(world);
}

// Each frame

void BoardCamera::LateUpdate() {
    const auto seconds = static_cast<float>(Clock::RealDelta());
    if (seconds <= 0) return;
    if (const float before = std::exchange(tall_, Tall()); before != tall_) camera_->size *= tall_ / before;
    if (const bool covers = IsCovered(); std::exchange(was_covered_, covers) != covers && covers) CancelTouches();
    const auto fingers = BoardFingers();
    const Vec2 before = ToWorld({});
    if (!animating_) {
        if (!CameraZoom.IsLocked()) Pinch(fingers, seconds);
        if (!CameraMove.IsLocked()) Drag(fingers, seconds);
        else if (fingers.size() == 1 && !CameraScroll.IsLocked()) ScrollAtEdge(*fingers[0], seconds);
    }
    const Vec2 at = Owner()->Position().Flat(), inside = Clamped(at);
    if ((inside - at).Length() > 1e-4F) Place(inside);
    // If the camera has moved while the finger holds a piece, report the touch again, so that the piece stays under the
    // finger.
    if (CameraMove.IsLocked() && fingers.size() == 1 && ToWorld({}) != before)
        HandleTouch(*fingers[0], TouchPhase::Held);
}

void BoardCamera::Drag(const std::vector<const Finger*>& fingers, float seconds) {
    const bool glides = fingers.empty();
    const float dampening = glides ? settings_.GlideDampening : settings_.DragDampening;
    const float share = SmoothingFraction(dampening, seconds);
    // When a finger comes down or is lifted, the damping changes. Adjust the remaining distance so that the speed stays
    // the same.
    const bool changes = std::exchange(glides_, glides) != glides;
    if (const auto swing = std::exchange(glide_speed_, std::nullopt))
        remaining_ = remaining_ + *swing * (1 / settings_.GlideDampening - 1 / settings_.DragDampening);
    else if (changes) remaining_ = speed_ * (seconds / share);
    if (fingers.size() == 1) Follow(*fingers[0]);
    else way_ = {};
    if (remaining_.Length() < 1e-3F) return Halt();

    const Vec2 at = Owner()->Position().Flat(), free = Clamped(at + remaining_) - at;
    const float braking = SmoothingFraction(std::max(dampening, settings_.EdgeDampening), seconds);
    Vec2 step = remaining_ * share;
    remaining_ = remaining_ - step;
    for (const int axis : {0, 1})
        if (std::abs(step[axis]) > std::abs(free[axis] * braking)) step[axis] = free[axis] * braking;
    speed_ = step * (1 / seconds);
    Place(at + step);
}

void BoardCamera::Pinch(const std::vector<const Finger*>& fingers, float seconds) {
    // Two fingers that hardly move may be a single thumb that taps: don't zoom.
    const bool rest = fingers.size() > 1 && std::ranges::none_of(fingers, &Finger::dragging);
    const float ratio = IsBlocked() || rest ? 1 : Touch::Pinch(fingers);
    if (fingers.size() > 1 && ratio != 1)
        for (const auto* finger : fingers) Touch::Release(finger->id);
    const bool pinches = fingers.size() > 1, goes_on = pinches && pinching_;
    pinching_ = pinches;
    if (!goes_on && (pinches || ratio != 1)) zooms_about_ = Touch::PinchMiddle();
    zoom_ = std::clamp(zoom_ * ratio, settings_.NearestZoom, FarthestZoom());
    if (std::abs(Zoom() - zoom_) < 1e-3F) return;
    const Vec2 before = ToWorld(zooms_about_);
    ShowZoom(std::lerp(Zoom(), zoom_, SmoothingFraction(settings_.ZoomDampening, seconds)));
    Place(Owner()->Position().Flat() + before - ToWorld(zooms_about_));
}

// Scrolls while a piece is held at the edge of the screen. Starts only after the finger has stayed in place there for
// some time, because a moving finger may be aiming at something near the edge. Stops when the finger leaves the edge or
// moves back.
void BoardCamera::ScrollAtEdge(const Finger& finger, float seconds) {
    // In inches. kTremor: a finger that moves less counts as staying in place. kTurn: if the finger moves this far away
    // from the edge, the scrolling stops.
    constexpr float kTremor = 0.03F, kTurn = 0.1F;
    // In seconds: time to reach full speed, and the longest frame that counts.
    constexpr float kGathersSpeed = 1, kLongestStep = 0.2F;
    const Vec2 size = Drawing::screen;
    const auto inward = [size](Vec2 at) { return std::min({at.x, at.y, size.x - at.x, size.y - at.y}); };
    const float band = finger.is_mouse ? settings_.MouseEdgeBand * Touch::dots_per_inch : settings_.EdgeBand * size.y;
    const float depth = 1 - std::max(inward(finger.at), 0.0F) / band;
    const bool is_there = !finger.over_ui && finger.dragging && finger.IsOnScreen() && depth > 0;
    const bool goes = rested_ >= settings_.EdgeWait;
    const float way = goes ? inward(finger.at) - inward(rests_at_) : (finger.at - rests_at_).Length();
    if (!is_there || way > (goes ? kTurn : kTremor) * Touch::dots_per_inch) {
        rests_at_ = finger.at;
        rested_ = 0;
        return;
    }
    rested_ += seconds;
    if (!goes) return;
    if (way < 0) rests_at_ = finger.at;
    const float speed = settings_.EdgeSpeed * depth * std::min((rested_ - settings_.EdgeWait) / kGathersSpeed, 1.0F);
    const Vec2 ahead = finger.at - size * 0.5;
    Place(Clamped(Owner()->Position().Flat() +
                  ahead * (speed * std::min(seconds, kLongestStep) / std::max(ahead.Length(), 1.0F))));
}

// Camera moves by the game

void BoardCamera::Start(Part move, float zoom, double seconds, Ease::Fn ease, Later<> onComplete) {
    animating_ = true;
    Halt();
    const auto set_zoom = [this](float size) { ShowZoom(zoom_ = size); };
    Tween(this)
        .Insert(0, ::Count(Zoom(), zoom, seconds, set_zoom).Ease(ease))
        .Insert(0, std::move(move).Ease(ease))
        .OnComplete([this, onComplete] {
            animating_ = false;
            onComplete();
        });
}

// Clamps the target, not each step: otherwise, the camera would stop abruptly at the edge of the island.
Part BoardCamera::Way(Vec2 to, double seconds) {
    const auto go = [this, from = Owner()->Position().Flat(), to](double k) { Place(Lerp(from, Clamped(to), k)); };
    return ::Count(0.0, 1.0, seconds, go);
}

void BoardCamera::MoveTo(Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete) {
    if (!animating_) Start(Way(to, seconds), zoom_, seconds, ease, std::move(onComplete));
}
void BoardCamera::ZoomTo(float zoomPercent, Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete) {
    if (!animating_) Start(Way(to, seconds), ZoomAt(zoomPercent), seconds, ease, std::move(onComplete));
}
void BoardCamera::ZoomTo(float zoomPercent, std::vector<Vec3> way, double seconds, Ease::Fn ease, Later<> onComplete) {
    if (animating_) return;
    for (auto& point : way) point.z = Owner()->Position().z;
    Start(FollowPath(Owner(), std::move(way), seconds), ZoomAt(zoomPercent), seconds, ease, std::move(onComplete));
}

void BoardCamera::EaseIn() {
    const auto show = [this](float farther) {
        const float zoom = Zoom();
        ease_in_scale_ = farther;
        ShowZoom(zoom);
    };
    show(1.2F);
    Tween(this).Tagged("EaseIn").Append(::Count(1.2F, 1.0F, 1.6, show).Ease(Ease::OutCubic));
}

void BoardCamera::StopMoving() {
    Tween::Kill(this);
    animating_ = false;
    Halt();
    zoom_ = Zoom();
}
