#include "engine/ui/box.h"
#include "engine/scene/frame.h"

static const InTemplates<Box> box("Box");
static const bool registered = Frame::Join(Frame::kLayout, Box::LayOutAll);

static std::vector<Handle<Box>> roots, changed_roots;

void Box::Describe(Fields<Box>& f) {
    f.Field("low", &Box::low_)
        .Field("high", &Box::high_)
        .Field("pivot", &Box::pivot_)
        .Field("at", &Box::at_)
        .Field("put", &Box::last_position_)
        .Field("size", &Box::size_)
        .Field("alpha", &Box::alpha_)
        .Field("interactive", &Box::interactive)
        .Field("catches", &Box::catches)
        .Field("alone", &Box::alone)
        .Field("clips", &Box::clips);
}

void BoxPart::Join(const Behaviour& self) {
    Box* box = self.Owner()->box;
    // If the object has no box yet, the box will join this part when it is added, in Box::OnAttached().
    if (!box) return;
    auto& all = box->parts_;
    std::erase_if(all, [&](auto& p) { return !p || p == this; });
    all.insert(std::find_if(all.begin(), all.end(), [&](auto& p) { return !RunsLast() && p->RunsLast(); }), this);
    box->Changed();
}
void BoxPart::NeedsBox(const Behaviour& self) {
    if (!self.Owner()->box) throw TemplateError("needs a Box beside it");
}
void Box::OnAttached() {
    Owner()->box = this;
    for (auto& b : Owner()->Behaviours())
        if (auto* part = dynamic_cast<BoxPart*>(b.get())) part->Join(*b);
}

Box* Box::Above() const {
    for (auto* o = Owner()->Parent(); o; o = o->Parent())
        if (o->box) return o->box;
    return nullptr;
}

Vec2 Box::Size() const {
    const Box* p = Stretched(0) || Stretched(1) ? Parent() : nullptr;
    const Vec2 own = p ? (high_ - low_) * p->Size() + size_ : size_;
    return {group_size_.x < 0 ? own.x : group_size_.x, group_size_.y < 0 ? own.y : group_size_.y};
}
Rect Box::Inside() const {
    const Vec2 size = Size(), low = size * pivot_ * -1;
    return Rect::Of(low, low + size);
}
Vec2 Box::AnchorPoint() const {
    const Box* p = Parent();
    const Vec2 part = low_ + (high_ - low_) * pivot_;
    return p ? p->Inside().At({group_size_.x < 0 ? part.x : 0, group_size_.y < 0 ? part.y : 0}) : Vec2{};
}
Vec3 Box::InWorld(Vec2 part) const { return Owner()->World() * Vec3(Inside().At(part)); }
Vec2 Box::At() const { return at_ + Owner()->Position().Flat() - last_position_; }
void Box::UpdatePosition() {
    at_ = At();
    last_position_ = AnchorPoint() + at_;
    const Vec3 now = Owner()->Position();
    if (!(now.Flat() == last_position_)) Owner()->SetPosition({last_position_.x, last_position_.y, now.z});
}
void Box::OnNewParent(Keep keep) {
    if (Owner()->IsActive()) Enlist();
    const Vec2 given = std::exchange(group_size_, {-1, -1});
    const bool was_in_group = given.x >= 0 || given.y >= 0;
    if (keep == Keep::World)
        // Keeps the current size, too, not only the position.
        for (const int axis : {0, 1}) {
            if (given[axis] >= 0) SetLength(axis, given[axis]);
            else if (Stretched(axis) && last_length_[axis] >= 0) SetLength(axis, last_length_[axis]);
        }
    if (keep == Keep::Local && !was_in_group) return;
    last_position_ = Owner()->Position().Flat();  // Keeps this position, not the distance from the anchors.
    at_ = last_position_ - AnchorPoint();
}

void Box::SetAt(Vec2 v) {
    at_ = v;
    last_position_ = Owner()->Position().Flat();
    UpdatePosition();
}
void Box::OnFieldsAnimated() {
    SetAt(at_);
    Changed();
    NotifyLook();
}
void Box::SetPivot(Vec2 v) {
    pivot_ = v;
    UpdatePosition();
    Changed();
}
void Box::SetAnchors(Vec2 low, Vec2 high) {
    low_ = low;
    high_ = high;
    UpdatePosition();
    Changed();
}
Rect Box::Insets() const {
    const Vec2 at = At(), low = at - size_ * pivot_, high = at + size_ * (Vec2{1, 1} - pivot_);
    return {low.x, low.y, -high.x, -high.y};
}
void Box::SetInsets(const Rect& r) {
    size_ = {-r.left - r.right, -r.bottom - r.top};
    SetAt(r.Low() + size_ * pivot_);
    Changed();
}
void Box::SetLength(int axis, float length) {
    const Box* p = Stretched(axis) ? Parent() : nullptr;
    size_[axis] = length - (p ? (high_[axis] - low_[axis]) * p->Size()[axis] : 0);
}
void Box::SetSize(Vec2 v) {
    SetLength(0, v.x);
    SetLength(1, v.y);
    Changed();
}
void Box::Put(int axis, float from, float length) {
    group_size_[axis] = length;
    at_[axis] = from + length * pivot_[axis];
    last_position_[axis] = Owner()->Position().Flat()[axis];
}

static bool IsHalf(float alpha) { return alpha > 0 && alpha < 1; }
void Box::SetAlpha(float a) {
    if (alpha_ == a) return;
    const bool goes_on = IsHalf(alpha_) && IsHalf(a) && together_ && Faded().together == together_;
    alpha_ = a;
    // If the box was half transparent before, too, the graphics needn't be notified: they all read this shared value.
    if (goes_on) *together_ = a;
    else NotifyLook();
}
void Box::NotifyLook() {
    EachPart([](BoxPart& p) { p.OnAppearanceChanged(); });
    for (auto& c : Owner()->Children()) {
        if (c->box) {
            c->box->NotifyLook();
            continue;
        }
        c->Each([](SceneObject& o) {  // Makes sprites read their alpha and clipping again.
            for (auto& b : o.Behaviours()) b->OnMoved();
        });
    }
}
// The outermost half-transparent box fades as one picture. Half-transparent boxes inside it fade each of their graphics
// separately.
Box::Fading Box::Faded() const {
    const Box* top = nullptr;
    float own = 1;
    for (const Box* b = this; b; b = b->alone ? nullptr : b->Above()) {
        if (!IsHalf(b->alpha_)) {
            own *= b->alpha_;
            continue;
        }
        if (top) own *= top->alpha_;
        top = b;
    }
    if (!top) return {own, nullptr};
    if (!top->together_) top->together_ = std::make_shared<float>();
    *top->together_ = top->alpha_;
    return {own, top->together_};
}
bool Box::Interactive() const {
    for (const Box* b = this; b; b = b->alone ? nullptr : b->Above())
        if (!b->interactive) return false;
    return true;
}
std::optional<Rect> Box::Clip(bool inside) const {
    std::optional<Rect> left;
    for (const Box* b = inside ? this : Above(); b; b = b->Above()) {
        if (!b->clips) continue;
        const Vec2 corner = b->InWorld({0, 0}).Flat();
        const Rect r = Rect::Of(corner, corner).With(b->InWorld({1, 1}).Flat());
        left = left ? left->Intersection(r) : r;
    }
    return left;
}

std::vector<Box*> Box::Roots() {
    std::vector<Box*> all;
    for (const auto& b : roots)
        if (b) b->listed_ = false;
    // Removes boxes that aren't roots any more, and duplicates: a box that was switched off and on again is listed
    // twice.
    std::erase_if(roots, [&](const Handle<Box>& handle) {
        Box* b = handle.Get();
        if (!b || b->listed_ || !b->Owner()->IsActive() || b->Parent()) return true;
        b->listed_ = true;
        if (!b->Above()) all.push_back(b);
        return false;
    });
    return all;
}
void Box::Enlist() {
    if (Parent()) return;
    if (!std::exchange(listed_, true)) roots.emplace_back(this);
    Changed();
}
void Box::OnEnabled() { Enlist(); }
void Box::OnChildrenChanged() { Changed(); }
void Box::Changed(int axis) {
    Box* top = this;
    for (int a = 0; a < 2; ++a) {
        if (axis >= 0 && a != axis) continue;
        for (Box* b = this; b && (b == this || !b->dirty_[a] || b->measured_[a]); b = b->Parent()) {
            b->dirty_[a] = true;
            b->measured_[a] = false;
            top = b;
        }
    }
    if (!top->Parent() && (changed_roots.empty() || !(changed_roots.back() == top))) changed_roots.emplace_back(top);
}
const SizeHint& Box::Wants(int axis) {
    if (!measured_[axis]) {
        SizeHint& w = wish_[axis] = {size_[axis], size_[axis], 0};
        EachPart([&](BoxPart& p) { p.Measure(axis, w); });
        measured_[axis] = true;
    }
    return wish_[axis];
}
void Box::LayOutAxis(int axis) {
    EachPart([&](BoxPart& p) { p.Resize(axis); });
    UpdatePosition();
    const float length = Size()[axis];
    const bool resized = last_length_[axis] != length;
    if (!dirty_[axis] && !resized) return;
    if (axis == 0 && resized && !parts_.empty()) Changed(1);  // The height may depend on the width.
    last_length_[axis] = length;
    dirty_[axis] = false;
    EachPart([&](BoxPart& p) { p.Arrange(axis); });
    for (auto& c : Owner()->Children())
        if (c->box && c->IsOn()) c->box->LayOutAxis(axis);
    if (resized && clips) NotifyLook();
}
void Box::LayOutNow() {
    // Prevents an endless loop if a layout part changes something in every pass.
    constexpr int kTries = 4;
    for (int i = 0; i < kTries && !IsLaidOut(); ++i) {
        LayOutAxis(0);
        LayOutAxis(1);
    }
}
void Box::LayOutAll() {
    for (const auto& root : std::exchange(changed_roots, {}))
        if (Box* b = root.Get(); b && b->Owner()->IsActive()) b->LayOutNow();
}
