#include "engine/ui/touch.h"
#include <SDL.h>
#include <cmath>
#include <limits>
#include <map>
#include <numbers>
#include <optional>
#include <tuple>
#include "engine/draw/drawing.h"
#include "engine/scene/frame.h"
#include "engine/ui/controls.h"

static const InTemplates<TouchPart> touch_part("TouchArea");

static const bool registered = Frame::Join(Frame::kInput, [] { Touch::Step(Clock::RealDelta()); });

Signal<const Finger&> Touch::OnDown, Touch::OnHeld, Touch::OnUp, Touch::OnTap;

namespace {
// Times are in seconds, distances in pixels at 200 dpi.
constexpr double kTapTime = 0.4;       // Maximum duration of a tap.
constexpr float kTapReach = 25;        // Maximum movement of a tap, and maximum distance between taps in a row.
constexpr double kTapPause = 0.4;      // Maximum pause between taps in a row.
constexpr double kSwing = 0.08;        // Finger::speed is measured over this time.
constexpr double kRests = 0.06;        // After this time without movement, Finger::speed is 0.
constexpr double kAtOnce = 0.03;       // If all events of a movement come within this time, they were reported late.
constexpr double kFlick = 0.15;        // Assumed duration of a movement that was reported late.
constexpr float kWheelZoom = 0.12F;    // Zoom per notch of the wheel.
constexpr double kLiftMemory = 2;      // How long the place where a finger was lifted is remembered.
constexpr double kReactionTime = 0.4;  // Time that players need to see what their tap did.
constexpr double kNoticeTime = 1.2;    // Time that players need to notice something new.

struct LastTap {
    Vec2 at;
    std::optional<double> when = -1;  // Null: the tap was in this frame. Step() sets the time.
    int count = 0;
};

// Where and when the last finger was lifted, to recognise hasty taps (see Finger::hasty).
struct LastLift {
    Vec2 at;
    double when = -std::numeric_limits<double>::infinity();
    TouchTarget pressed, there;  // `there`: the touch part that is at this place now.
    double since = when;         // When `there` last changed, if known.

    bool IsNear(Vec2 pixel) const;
};

std::vector<Finger> fingers;
LastTap last_tap;
LastLift last_lift;
double now = 0;                                               // In real seconds, the sum of all frames.
std::optional<double> event_time;                             // Time of the last event in this frame; null if none.
double lifted_at = -std::numeric_limits<double>::infinity();  // When the last finger was lifted.
bool on = true;
Handle<TouchPart> focus;
Vec2 wheel_at;
// Notches of the mouse wheel that no list has used. `wheel` collects them for the next frame; `wheel_now` has those of
// this frame.
float wheel = 0, wheel_now = 0;

float ScreenScale() { return Touch::dots_per_inch / 200; }  // 1 on a screen with 200 dpi.
bool LastLift::IsNear(Vec2 pixel) const { return (pixel - at).Length() <= 2 * kTapReach * ScreenScale(); }

// ---- finding touch parts

// Position of `root` in the drawing order. It depends on one of the sorting groups that contain `root`: on the
// innermost one that is sorted with the whole scene (see SetLeavesGroup), or if there is none, on the outermost one.
auto DrawnAt(const SceneObject& root) {
    const SortingGroup* group = nullptr;
    for (auto* o = &root; o && !(group && group->LeavesGroup()); o = o->Parent())
        if (o->group) group = o->group;
    const float z = -root.World().at.z;
    return group ? std::tuple(group->SortingLayer(), group->SortingOrder(), z, group->UseId() >> 24)
                 : std::tuple(0, 0, z, root.UseId() >> 24);
}

// Finds the frontmost touch part at a point of the world.
struct Search {
    Vec2 at;
    std::uint32_t layers;
    const SceneObject* front = nullptr;
    TouchPart* found = nullptr;

    void Among(const SceneObject& root, bool catches = true) {
        auto* hit = In(root, catches);
        if (!hit || (front && DrawnAt(root) < DrawnAt(*front))) return;
        front = &root;
        found = hit;
    }
    TouchPart* In(const SceneObject& o, bool catches) {
        if (o.group && !o.group->Shown()) return nullptr;
        bool inside = false;
        if (const Box* box = o.box) {
            catches = box->catches && (catches || box->alone);
            const auto point = o.World().LocalPoint(at);
            inside = point && box->Inside().Has(*point);
            if (box->clips && !inside) return nullptr;
        }
        TouchPart* hit = nullptr;
        for (auto i = o.Children().rbegin(); i != o.Children().rend(); ++i) {
            const SceneObject& child = **i;
            if (!child.IsOn()) continue;
            if (child.group && child.group->LeavesGroup()) Among(child, catches);
            else if (auto* below = In(child, catches); !hit) hit = below;
        }
        if (hit) return hit;
        return inside && catches && (layers >> o.Layer() & 1) ? o.Get<TouchPart>() : nullptr;
    }
};

// Returns the first touch part that `fits` accepts, going up the object tree from `from`. `disabled`: what happens at a
// part that isn't interactive.
// EndsSearch, for presses: nothing around a disabled button is pressed instead of the button.
// IsSkipped, for drags: a list scrolls even if the finger began on a disabled button.
enum class Disabled { EndsSearch, IsSkipped };
template <class F>
TouchPart* Nearest(TouchPart* from, F fits, Disabled disabled = Disabled::IsSkipped) {
    for (auto* o = from ? from->Owner() : nullptr; o; o = o->Parent())
        for (auto& b : o->Behaviours())
            if (auto* part = dynamic_cast<TouchPart*>(b.get())) {
                const bool is_disabled = o->box && !o->box->Interactive();
                if (is_disabled && disabled == Disabled::EndsSearch) return nullptr;
                if (!is_disabled && fits(*part)) return part;
            }
    return nullptr;
}
TouchPart* PressTarget(TouchPart* hit) {
    return Nearest(hit, [](TouchPart& part) { return part.TakesPress(); }, Disabled::EndsSearch);
}

// Returns a part close to the finger that takes presses and that `fits` accepts, because small buttons are hard to hit.
// Null if there is none.
template <class F>
TouchPart* PressTargetNear(Vec2 pixel, F fits) {
    constexpr float kReach = 0.08F;  // In inches.
    constexpr int kWays = 8;
    for (const float part : {0.5F, 1.0F})
        for (int way = 0; way < kWays; ++way) {
            const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(way) / kWays;
            const Vec2 aside = Vec2{std::cos(turn), std::sin(turn)} * (part * kReach * Touch::dots_per_inch);
            if (auto* near = PressTarget(Touch::Hit(pixel + aside)); near && fits(*near)) return near;
        }
    return nullptr;
}
// Returns the part that a finger presses when it comes down. If the finger hits only the background of a panel, this is
// a button close by on the same panel.
TouchPart* Pressed(Vec2 pixel, TouchPart* hit) {
    const SceneObject* panel = nullptr;
    for (auto* o = hit ? hit->Owner() : nullptr; o; o = o->Parent())
        for (const auto& b : o->Behaviours())
            if (const auto* part = dynamic_cast<const TouchPart*>(b.get())) {
                if (part->TakesPress()) return PressTarget(hit);
                panel = o;
            }
    const auto is_on_panel = [panel](const TouchPart& near) {
        const auto* o = near.Owner();
        while (o && o != panel) o = o->Parent();
        return o != nullptr;
    };
    return panel ? PressTargetNear(pixel, is_on_panel) : nullptr;
}
// True if the finger is still over the part that it pressed. If the finger isn't dragging, it is enough that the part
// is close.
bool IsOver(TouchPart* pressed, const Finger& finger) {
    auto* under = PressTarget(Touch::Hit(finger.at));
    if (under || finger.dragging) return under == pressed;
    return PressTargetNear(finger.at, [&](TouchPart& near) { return &near == pressed; });
}
// Checks whether something new has appeared where the last finger was lifted. Also called when a finger comes down,
// because things can appear within a frame.
void UpdateLastLift() {
    if (now - last_lift.when >= kLiftMemory) return;
    auto* there = Touch::Hit(last_lift.at);
    if (last_lift.there.Get() != there) last_lift.since = now;
    last_lift.there = there;
}
Finger* FindFinger(int id) {
    for (auto& f : fingers)
        if (f.id == id) return &f;
    return nullptr;
}
}  // namespace

TouchPart* Touch::Hit(Vec2 pixel, std::uint32_t layers) {
    const auto roots = Box::Roots();
    const auto cameras = Camera::All();
    for (auto i = cameras.rbegin(); i != cameras.rend(); ++i) {
        const Camera* camera = *i;
        if (camera->picture) continue;
        Search search{camera->ToWorld(pixel), layers};
        for (const Box* root : roots)
            if (camera->mask >> root->Owner()->Layer() & 1) search.Among(*root->Owner());
        if (search.found) return search.found;
    }
    return nullptr;
}

const Camera* Touch::CameraOf(const SceneObject& o) {
    const Camera* eye = nullptr;
    for (const Camera* camera : Camera::All())
        if (!camera->picture && (camera->mask >> o.Layer() & 1)) eye = camera;
    return eye;
}
Vec2 Touch::PointIn(const SceneObject& o, Vec2 pixel) {
    const Camera* eye = CameraOf(o);
    return eye ? o.World().LocalPoint(eye->ToWorld(pixel)).value_or(Vec2{}) : Vec2{};
}

TouchTarget::TouchTarget(TouchPart* part) : part_(part), use_(part ? part->UseId() : 0) {}
TouchPart* TouchTarget::Get() const {
    TouchPart* part = part_.Get();
    return part && part->UseId() == use_ && part->Owner()->IsActive() ? part : nullptr;
}

float Finger::Swipe() const { return (at - from).Length() / ScreenScale(); }
bool Finger::IsOnScreen() const { return Rect::Of({}, Drawing::screen).Grown(1, 1).Has(at); }

void Finger::AddSample() {
    const double when = event_time.value_or(now);
    samples_.push_back({at, when});
    while (samples_.size() > 2 && samples_[1].when <= when - kSwing) samples_.erase(samples_.begin());
    const double span = when - samples_.front().when;
    speed = (at - samples_.front().at) * (1 / (span > kAtOnce ? span : kFlick));
}

// ---- fingers

std::vector<const Finger*> Touch::Fingers() {
    std::vector<const Finger*> all;
    for (const auto& f : fingers) all.push_back(&f);
    return all;
}
const Finger* Touch::Find(int id) { return FindFinger(id); }
double Touch::IdleSeconds() { return fingers.empty() ? now - lifted_at : 0; }

void Touch::Down(int id, Vec2 pixel, bool is_mouse) {
    Cancel(id);
    if (!on) return;
    UpdateLastLift();
    auto* hit = Hit(pixel);
    Finger f;
    f.id = id;
    f.from = f.at = f.last_ = pixel;
    f.is_mouse = is_mouse;
    f.hit = hit;
    f.hasty = last_lift.IsNear(pixel) && (now - last_lift.when < kReactionTime ||
                                          (now - last_lift.when < kLiftMemory && now - last_lift.since < kNoticeTime));
    auto* catcher = Nearest(hit, [&](TouchPart& part) { return part.Catch(f); });
    f.dragging = catcher;
    f.dragged = catcher;
    f.pressed = catcher ? nullptr : Pressed(pixel, hit);
    f.began_over_ui = f.over_ui = OverUi(pixel);
    f.came_ = now;
    f.AddSample();
    fingers.push_back(f);
    if (!(focus == f.pressed.Get())) SetFocus(nullptr);
    if (auto* part = f.pressed.Get()) part->Down(f);
    if (auto* part = f.dragged.Get()) part->BeginDrag(f);
    OnDown(f);
}

void Touch::Move(int id, Vec2 pixel) {
    Finger* finger = FindFinger(id);
    if (!finger) return;
    finger->step = pixel - finger->at;
    finger->at = pixel;
    finger->AddSample();
    finger->over_ui = OverUi(pixel);
    finger->dragging |= (pixel - finger->from).Length() >= drag_threshold * std::max(1.0F, ScreenScale());
    auto* had = finger->dragged.Get();
    TouchPart* wants = nullptr;
    if (finger->dragging)
        wants = Nearest(finger->hit.Get(), [&](TouchPart& part) { return &part == had || part.WantsDrag(*finger); });
    if (wants) finger->dragged = wants;
    auto* pressed = finger->pressed.Get();
    const bool over = pressed && IsOver(pressed, *finger), leaves = pressed && !over && finger->over_pressed_;
    finger->over_pressed_ = over;
    const Finger f = *finger;  // A copy: the calls below may add and remove fingers.
    if (wants && wants != had) {
        if (had) had->EndDrag(f, true);
        wants->BeginDrag(f);
    }
    if (auto* part = f.pressed.Get(); part && leaves) part->Leave(f);
    if (auto* part = f.dragged.Get()) part->Drag(f);
}

void Touch::End(int id, bool lifted) {
    Finger* finger = FindFinger(id);
    if (!finger) return;
    const bool tap = lifted && finger->age <= kTapTime && finger->Swipe() <= kTapReach;
    if (tap) {
        const bool next = finger->came_ - last_tap.when.value_or(now) <= kTapPause &&
                          (finger->at - last_tap.at).Length() <= kTapReach * ScreenScale();
        finger->taps = next ? last_tap.count + 1 : 1;
        last_tap = {finger->at, {}, finger->taps};
    }
    finger->lost = !lifted;
    finger->moved = finger->at - finger->last_;
    if (event_time.value_or(now) - finger->samples_.back().when > kRests) finger->speed = {};
    const Finger f = *finger;
    std::erase_if(fingers, [&](auto& x) { return x.id == id; });
    lifted_at = now;
    // If the finger came down too soon and hardly moved, this was a second tap, not an attempt to scroll.
    const bool is_second_tap = f.hasty && last_lift.IsNear(f.at);
    // Players look at a list while they scroll, so their next tap counts even if it comes at once.
    if (lifted && !is_second_tap && dynamic_cast<ScrollView*>(f.dragged.Get())) last_lift = {};
    else if (lifted)
        last_lift = {f.at, now, f.pressed, Hit(f.at), last_lift.IsNear(f.at) ? last_lift.since : LastLift().since};
    if (auto* part = f.pressed.Get()) {
        const bool click = lifted && !f.dragged.Get() && IsOver(part, f);
        part->Up(f);
        if (click && f.pressed.Get()) {
            // One thumb may be reported as two fingers. After a click, the second finger counts as hasty, so that
            // careful buttons ignore it.
            for (auto& other : fingers) other.hasty |= other.pressed.Get() == part || last_lift.IsNear(other.at);
            part->Click(f);
        }
    }
    if (auto* part = f.dragged.Get()) part->EndDrag(f, false);
    OnUp(f);
    if (tap) OnTap(f);
}
void Touch::Up(int id, Vec2 pixel) {
    const Finger* finger = FindFinger(id);
    if (finger && !(finger->at == pixel)) Move(id, pixel);
    End(id, true);
}
void Touch::Cancel(int id) { End(id, false); }
void Touch::CancelAll() {
    while (!fingers.empty()) End(fingers.back().id, false);
}

void Touch::Release(int id) {
    Finger* finger = FindFinger(id);
    auto* part = finger ? std::exchange(finger->pressed, {}).Get() : nullptr;
    if (part) part->Up(Finger(*finger));
}
void Touch::Changed(const TouchPart& part) {
    if (last_lift.pressed.Get() == &part || last_lift.there.Get() == &part) last_lift.since = now;
}

void Touch::Wheel(Vec2 pixel, float up, float right) {
    wheel_at = pixel;
    if (!on) return;
    // If a list uses the wheel, the player looks at the list, so the next tap counts even if it comes at once.
    if (!Nearest(Hit(pixel), [&](TouchPart& part) { return part.Wheel(up, right); })) wheel += up;
    else if (now - last_lift.when >= kReactionTime) last_lift = {};
}

void Touch::Step(double seconds) {
    const double before = std::exchange(now, now + seconds);
    event_time.reset();
    wheel_now = std::exchange(wheel, 0);
    UpdateLastLift();
    // The length of this frame doesn't count for fingers and taps that are new in it. Otherwise, every tap would seem
    // long if frames are long.
    if (!last_tap.when) last_tap.when = now;
    for (auto& f : fingers) {
        if (f.came_ < before) f.age += seconds;
        f.moved = f.at - f.last_;
        f.last_ = f.at;
        f.over_ui = OverUi(f.at);
    }
    for (const auto& f : std::vector<Finger>(fingers))
        if (Find(f.id)) OnHeld(f);
}

float Touch::Pinch(const std::vector<const Finger*>& all) {
    const float ratio = std::pow(1 + kWheelZoom, -wheel_now);
    if (all.size() < 2) return ratio;
    Vec2 middle, moved;
    for (const auto* f : all) {
        middle = middle + f->at * (1.0 / static_cast<double>(all.size()));
        moved = moved + f->moved * (1.0 / static_cast<double>(all.size()));
    }
    float spread = 0, before = 0;
    for (const auto* f : all) {
        spread += (f->at - middle).Length();
        before += (f->at - f->moved - middle + moved).Length();
    }
    return spread > 0 && before > 0 ? ratio * before / spread : ratio;
}

Vec2 Touch::PinchMiddle() {
    const auto all = Fingers();
    if (all.size() < 2) return wheel_at;
    Vec2 sum;
    for (const auto* f : all) sum = sum + f->at;
    return sum * (1.0 / static_cast<double>(all.size()));
}

void Touch::SetOn(bool to) {
    on = to;
    if (!on) CancelAll();
}

TouchPart* Touch::Focus() { return focus.Get(); }
void Touch::SetFocus(TouchPart* part) {
    if (focus == part) return;
    auto* before = focus.Get();
    focus = part;
    if (before) before->OnFocus(false);
    if (part && focus == part) part->OnFocus(true);
}

// ---- events of the system

constexpr SDL_FingerID kMouse = -1;  // The mouse counts as a finger with this id. SDL gives it to no real finger.

// Converts SDL's id of a finger to Finger::id. `comes`: the finger has just come down and gets a free number. Returns
// -1 if no such finger is down.
static int NumberOf(SDL_FingerID id, bool comes) {
    static std::map<int, SDL_FingerID> ids;
    for (const auto& [number, its] : ids)
        if (its == id && FindFinger(number)) return number;
    if (!comes) return -1;
    int number = 0;
    while (FindFinger(number)) ++number;
    ids[number] = id;
    return number;
}
bool Touch::HandleEvent(const SDL_Event& e) {
    event_time = e.common.timestamp / 1000.0;
    const Vec2 screen = Drawing::screen;
    // SDL reports the mouse position in window points; on dense screens, a point is several pixels.
    const auto mouse = [&](Uint32 window, int x, int y) {
        int width = 0, height = 0;
        if (auto* w = SDL_GetWindowFromID(window)) SDL_GetWindowSize(w, &width, &height);
        const float dense = width > 0 ? screen.x / static_cast<float>(width) : 1;
        return Vec2{static_cast<float>(x) * dense, screen.y - static_cast<float>(y) * dense};
    };
    const auto finger = [&] { return Vec2{e.tfinger.x, 1 - e.tfinger.y} * screen; };
    switch (e.type) {
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (e.button.button != SDL_BUTTON_LEFT || e.button.which == SDL_TOUCH_MOUSEID) return false;
            const Vec2 at = mouse(e.button.windowID, e.button.x, e.button.y);
            if (e.type == SDL_MOUSEBUTTONDOWN) Down(NumberOf(kMouse, true), at, true);
            else Up(NumberOf(kMouse, false), at);
            return true;
        }
        case SDL_MOUSEMOTION:
            if (e.motion.which != SDL_TOUCH_MOUSEID)
                Move(NumberOf(kMouse, false), mouse(e.motion.windowID, e.motion.x, e.motion.y));
            return true;
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            SDL_GetMouseState(&x, &y);
            Wheel(mouse(e.wheel.windowID, x, y), e.wheel.preciseY, e.wheel.preciseX);
            return true;
        }
        case SDL_FINGERDOWN:
            Down(NumberOf(e.tfinger.fingerId, true), finger());
            return true;
        case SDL_FINGERMOTION:
            Move(NumberOf(e.tfinger.fingerId, false), finger());
            return true;
        case SDL_FINGERUP:
            Up(NumberOf(e.tfinger.fingerId, false), finger());
            return true;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
        case SDL_TEXTINPUT:
        case SDL_TEXTEDITING:
            return focus && focus->Type(e);
        default:
            return false;
    }
}
