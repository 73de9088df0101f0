#include "engine/ui/controls.h"
#include "engine/base/clock.h"
#include "engine/scene/moves.h"

static const InTemplates<Button, TouchPart> button("Button");
static const InTemplates<Toggle, Button> toggle("Toggle");
static const InTemplates<ScrollView, TouchPart> scroll_view("ScrollView");

Signal<Button&> Button::OnAnyClick;

static Handle<Button> clicked;
const Button* Button::Clicked() { return clicked.Get(); }

void Button::Describe(Fields<Button>& f) {
    f.Field("OnClick", &Button::OnClick)
        .Field("OnDown", &Button::OnDown)
        .Field("OnUp", &Button::OnUp)
        .Field("OnLeave", &Button::OnLeave)
        .Field("OnDrag", &Button::OnDrag)
        .Field("drag_direction", &Button::drag_direction)
        .Field("drag_threshold", &Button::drag_threshold)
        .Field("face", &Button::face)
        .Field("sound", &Button::sound)
        .Field("careful", &Button::careful);
}

void Button::ScaleFace(const Vec3& to) {
    if (!face) return;
    Tween::Kill(face);
    Tween(this).Tagged(face).Append(ScaleTo(face->Owner(), to, 0.35));
}

bool Button::WantsDrag(const Finger& f) {
    return !OnDrag.Empty() && ((f.at - f.from) * drag_direction).Length() >= drag_threshold;
}
void Button::BeginDrag(const Finger& f) { OnDrag(f.id); }
void Button::Down(const Finger& f) {
    OnDown(f.id);
    ScaleFace({1.05F, 1.05F, 1});
}
void Button::Leave(const Finger& f) {
    OnLeave(f.id);
    ScaleFace({1, 1, 1});
}
void Button::Up(const Finger& f) {
    OnUp(f.id);
    ScaleFace({1, 1, 1});
}
void Button::Click(const Finger& f) {
    // If the finger has moved, the player tried to drag the button, not to click it.
    if (f.dragging && !OnDrag.Empty()) return;
    if (careful && f.hasty) return;
    if (face) {
        Tween::Kill(face);
        SceneObject* o = face->Owner();
        Tween(this)
            .Tagged(face)
            .Append(ScaleTo(o, Vec3{0.95F, 1.05F, 1}, 0.2))
            .Append(ScaleTo(o, Vec3{1.05F, 0.95F, 1}, 0.2))
            .Append(ScaleTo(o, 1, 0.1));
    }
    const auto outer = std::exchange(clicked, this);
    OnClick(f.id);
    clicked = outer;
    OnAnyClick(*this);
}
void Button::OnDisabled() {
    if (!face) return;
    Tween::Kill(face);
    face->Owner()->SetScale({1, 1, 1});
}

void Toggle::Describe(Fields<Toggle>& f) {
    f.Field("OnChange", &Toggle::OnChange).Field("on", &Toggle::on_).Field("mark", &Toggle::mark);
}
void Toggle::OnEnabled() {
    if (mark) mark->SetAlpha(on_ ? 1.0F : 0.0F);
}
void Toggle::SetOn(bool on) {
    if (on_ == on) return;
    on_ = on;
    if (mark) {
        Tween::Kill(mark);
        Tween(this).Tagged(mark).Append(FadeTo(&*mark, on ? 1.0F : 0.0F, 0.1));
    }
    OnChange(on);
}
void Toggle::Click(const Finger& f) {
    Button::Click(f);
    SetOn(!on_);
}

void ScrollView::Describe(Fields<ScrollView>& f) {
    f.Field("content", &ScrollView::content)
        .Field("horizontal", &ScrollView::horizontal)
        .Field("vertical", &ScrollView::vertical)
        .Field("by_hand", &ScrollView::by_hand)
        .Field("OnDragEnd", &ScrollView::OnDragEnd)
        .Field("OnWheel", &ScrollView::OnWheel);
}

Rect ScrollView::Content() const {
    const auto corner = [&](Vec2 part) {
        return Owner()->World().LocalPoint(content->InWorld(part).Flat()).value_or(Vec2{});
    };
    return Rect::Of(corner({0, 0}), corner({1, 1}));
}
float ScrollView::Overflow(int axis) const { return Content().Size()[axis] - Owner()->box->Size()[axis]; }
float ScrollView::Back(int axis, float moved) const {
    const Rect view = Owner()->box->Inside(), inner = Content();
    const float low = inner.Low()[axis] + moved - view.Low()[axis],
                high = view.High()[axis] - inner.High()[axis] - moved;
    // Content that is shorter than the view stays at the left or at the top.
    if (inner.Size()[axis] <= view.Size()[axis]) return axis == 0 ? -low : high;
    return low > 0 ? -low : high > 0 ? high : 0;
}

void ScrollView::OnEnabled() {
    finger_ = -1;
    Halt();
}
bool ScrollView::Catch(const Finger&) {
    // While the content moves faster than kRuns (units per second), or the wheel still has to scroll further than kFar
    // (units), a touch only stops the content: the player can't aim at a moving button.
    constexpr float kRuns = 300, kFar = 40;
    if (!by_hand || finger_ >= 0 || !content) return false;
    const bool runs = speed_.Length() > kRuns || wheel_distance_.Length() > kFar;
    Halt();
    return runs;
}
bool ScrollView::WantsDrag(const Finger& f) {
    // If the finger drags another part already, the list doesn't take over the drag.
    if (!by_hand || finger_ >= 0 || !content || f.dragged.Get()) return false;
    const Vec2 way = f.at - f.from;
    const int axis = std::abs(way.x) > std::abs(way.y) ? 0 : 1;
    return Moves(axis) && Overflow(axis) > 0;
}
void ScrollView::BeginDrag(const Finger& f) {
    finger_ = f.id;
    Halt();
    last_ = Touch::PointIn(*Owner(), f.at - f.step);
}
void ScrollView::Drag(const Finger& f) {
    if (f.id != finger_ || !content || !by_hand) return;
    const Vec2 point = Touch::PointIn(*Owner(), f.at), way = point - std::exchange(last_, point);
    for (const int axis : {0, 1}) {
        if (!Moves(axis)) continue;
        // Beyond its end, the content follows the finger less and less.
        const float back = Back(axis), give = back * way[axis] < 0 ? 1 / (1 + std::abs(back) * 0.02F) : 1;
        Vec2 at = content->At();
        at[axis] += way[axis] * give;
        content->SetAt(at);
    }
}
void ScrollView::EndDrag(const Finger& f, bool claimed) {
    finger_ = -1;
    Halt();
    const Vec2 speed = Touch::PointIn(*Owner(), f.at) - Touch::PointIn(*Owner(), f.at - f.speed);
    for (const int axis : {0, 1}) speed_[axis] = !claimed && by_hand && Moves(axis) ? speed[axis] : 0;
    OnDragEnd();
}
// Turning the wheel up or left scrolls towards the beginning. Most wheels turn only up and down, so this scrolls a
// horizontal list, too. If that list is a row inside another list, the other list scrolls instead, if it can.
bool ScrollView::Wheel(float up, float right) {
    constexpr float kTurn = 160;  // In units: about one row of a list.
    auto* around = Owner()->Parent() ? Owner()->Parent()->GetAbove<ScrollView>() : nullptr;
    if (around && !vertical && std::abs(right) <= std::abs(up) && around->Wheel(up, right)) return true;
    if (!content || Overflow(vertical ? 1 : 0) <= 0) return false;
    OnWheel();
    if (!by_hand) return false;
    speed_ = {};
    if (vertical) wheel_distance_.y -= up * kTurn;
    else wheel_distance_.x += (std::abs(right) > std::abs(up) ? -right : up) * kTurn;
    return true;
}

void ScrollView::Update() {
    const auto seconds = static_cast<float>(Clock::RealDelta());
    if (!by_hand) Halt();
    // Wait for the layout pass: until then, it isn't known where the content ends.
    if (!by_hand || !content || seconds <= 0 || !Owner()->box->IsLaidOut()) return;
    if (finger_ >= 0) return;
    Vec2 at = content->At();
    for (const int axis : {0, 1}) {
        if (!Moves(axis)) continue;
        if (float& way = wheel_distance_[axis]; way != 0) {
            way += Back(axis, way);  // Stops at the end of the content.
            const float step = std::abs(way) < 1 ? way : way * (1 - std::exp(-seconds * 20));
            way -= step;
            at[axis] += step;
        } else if (const float back = Back(axis); std::abs(back) > 0.001F) {
            speed_[axis] = 0;
            at[axis] += std::abs(back) < 0.5F ? back : back * (1 - std::exp(-seconds * 12));
        } else {
            speed_[axis] *= std::pow(0.135F, seconds);
            if (std::abs(speed_[axis]) < 1) speed_[axis] = 0;
            at[axis] += speed_[axis] * seconds;
        }
    }
    if (!(at == content->At())) content->SetAt(at);
}

Vec2 ScrollView::Position() const {
    if (!content) return {0, 1};
    const Vec2 out = Owner()->box->Inside().Low() - Content().Low();
    return {Overflow(0) > 0 ? out.x / Overflow(0) : 0, Overflow(1) > 0 ? out.y / Overflow(1) : 1};
}
void ScrollView::SetPosition(Vec2 part) {
    if (!content) return;
    Box::LayOutAll();  // Content that was added in this frame must count, too.
    Owner()->box->LayOutNow();
    Vec2 at = content->At();
    const Vec2 now = Position();
    for (const int axis : {0, 1})
        if (Overflow(axis) > 0) at[axis] += (now[axis] - part[axis]) * Overflow(axis);
    content->SetAt(at);
    Halt();
}
