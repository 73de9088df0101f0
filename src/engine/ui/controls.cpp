#include "engine/ui/controls.h"
#include "engine/base/clock.h"
#include "engine/scene/moves.h"

static const InTemplates<Button, TouchPart> button("Button");
static const InTemplates<Toggle, Button> toggle("Toggle");
static const InTemplates<ScrollView, TouchPart> scroll_view("ScrollView");

// ---- buttons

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
    Tween(this).Tagged(face).Append(ScaleTo(face->Where(), to, 0.35));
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
    if (f.dragging && !OnDrag.Empty()) return;  // a try to drag it out
    if (careful && f.hasty) return;
    if (face) {
        Tween::Kill(face);
        SceneObject* o = face->Where();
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
    face->Where()->SetScale({1, 1, 1});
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

// ---- lists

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
        return Where()->World().Under(content->InWorld(part).Flat()).value_or(Vec2{});
    };
    return Rect::Of(corner({0, 0}), corner({1, 1}));
}
float ScrollView::Spare(int axis) const { return Content().Size()[axis] - Where()->box->Size()[axis]; }
float ScrollView::Back(int axis, float moved) const {
    const Rect view = Where()->box->Inside(), inner = Content();
    const float low = inner.Low()[axis] + moved - view.Low()[axis],
                high = view.High()[axis] - inner.High()[axis] - moved;
    if (inner.Size()[axis] <= view.Size()[axis]) return axis == 0 ? -low : high;  // rests at the left or the top
    return low > 0 ? -low : high > 0 ? high : 0;
}

void ScrollView::OnEnabled() {
    finger_ = -1;
    Halt();
}
bool ScrollView::Catch(const Finger&) {
    // Units a second, or that the wheel has yet to move it: too fast to mean what happens to pass by.
    constexpr float kRuns = 300, kFar = 40;
    if (!by_hand || finger_ >= 0 || !content) return false;
    const bool runs = speed_.Length() > kRuns || turned_.Length() > kFar;
    Halt();
    return runs;
}
bool ScrollView::WantsDrag(const Finger& f) {
    if (!by_hand || finger_ >= 0 || !content || f.dragged.Get()) return false;  // no list takes it from another
    const Vec2 way = f.at - f.from;
    const int axis = std::abs(way.x) > std::abs(way.y) ? 0 : 1;
    return Moves(axis) && Spare(axis) > 0;
}
void ScrollView::BeginDrag(const Finger& f) {
    finger_ = f.id;
    Halt();
    last_ = Touch::PointIn(*Where(), f.at - f.step);
}
void ScrollView::Drag(const Finger& f) {
    if (f.id != finger_ || !content || !by_hand) return;
    const Vec2 point = Touch::PointIn(*Where(), f.at), way = point - std::exchange(last_, point);
    for (const int axis : {0, 1}) {
        if (!Moves(axis)) continue;
        const float back = Back(axis),
                    give = back * way[axis] < 0 ? 1 / (1 + std::abs(back) * 0.02F) : 1;  // harder beyond the end
        Vec2 at = content->At();
        at[axis] += way[axis] * give;
        content->SetAt(at);
    }
}
void ScrollView::EndDrag(const Finger& f, bool claimed) {
    finger_ = -1;
    Halt();
    const Vec2 speed = Touch::PointIn(*Where(), f.at) - Touch::PointIn(*Where(), f.at - f.speed);
    for (const int axis : {0, 1}) speed_[axis] = !claimed && by_hand && Moves(axis) ? speed[axis] : 0;
    OnDragEnd();
}
// Up and left lead to its beginning. A mouse turns up and down only, also what lies on its side, unless that is a row
// of a list which goes up and down.
bool ScrollView::Wheel(float up, float right) {
    constexpr float kTurn = 160;  // units: about a row of a list
    auto* around = Where()->Parent() ? Where()->Parent()->GetAbove<ScrollView>() : nullptr;
    if (around && !vertical && std::abs(right) <= std::abs(up) && around->Wheel(up, right)) return true;
    if (!content || Spare(vertical ? 1 : 0) <= 0) return false;
    OnWheel();
    if (!by_hand) return false;
    speed_ = {};
    if (vertical) turned_.y -= up * kTurn;
    else turned_.x += (std::abs(right) > std::abs(up) ? -right : up) * kTurn;
    return true;
}

void ScrollView::Update() {
    const auto seconds = static_cast<float>(Clock::RealDelta());
    if (!by_hand) Halt();
    if (!by_hand || !content || seconds <= 0 || !Where()->box->Settled())
        return;  // the ends are known after the layout
    if (finger_ >= 0) return;
    Vec2 at = content->At();
    for (const int axis : {0, 1}) {
        if (!Moves(axis)) continue;
        if (float& way = turned_[axis]; way != 0) {
            way += Back(axis, way);  // no further than to the end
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
    const Vec2 out = Where()->box->Inside().Low() - Content().Low();
    return {Spare(0) > 0 ? out.x / Spare(0) : 0, Spare(1) > 0 ? out.y / Spare(1) : 1};
}
void ScrollView::SetPosition(Vec2 part) {
    if (!content) return;
    Box::SettleAll();  // what was put into it just now counts
    Where()->box->SettleNow();
    Vec2 at = content->At();
    const Vec2 now = Position();
    for (const int axis : {0, 1})
        if (Spare(axis) > 0) at[axis] += (now[axis] - part[axis]) * Spare(axis);
    content->SetAt(at);
    Halt();
}
