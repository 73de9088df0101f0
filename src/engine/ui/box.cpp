#include "engine/ui/box.h"
#include "engine/scene/frame.h"

static const InTemplates<Box> box("Box");
static const bool registered = Frame::Join(Frame::kLayout, Box::SettleAll);

static std::vector<Handle<Box>> roots, changed_roots;

void Box::Describe(Fields<Box>& f) {
    f.Field("low", &Box::low_)
        .Field("high", &Box::high_)
        .Field("pivot", &Box::pivot_)
        .Field("at", &Box::at_)
        .Field("put", &Box::put_)
        .Field("size", &Box::size_)
        .Field("alpha", &Box::alpha_)
        .Field("interactive", &Box::interactive)
        .Field("catches", &Box::catches)
        .Field("alone", &Box::alone)
        .Field("clips", &Box::clips);
}

// ---- parts

void BoxPart::Join(const Behaviour& self) {
    Box* box = self.Where()->box;
    if (!box) return;  // the box takes them up when it comes
    auto& all = box->parts_;
    std::erase_if(all, [&](auto& p) { return !p || p == this; });
    all.insert(std::find_if(all.begin(), all.end(), [&](auto& p) { return !SpeaksLast() && p->SpeaksLast(); }), this);
    box->Changed();
}
void BoxPart::NeedsBox(const Behaviour& self) {
    if (!self.Where()->box) throw TemplateError("needs a Box beside it");
}
void Box::OnAttached() {
    Where()->box = this;
    for (auto& b : Where()->Behaviours())
        if (auto* part = dynamic_cast<BoxPart*>(b.get())) part->Join(*b);
}

Box* Box::Above() const {
    for (auto* o = Where()->Parent(); o; o = o->Parent())
        if (o->box) return o->box;
    return nullptr;
}

// ---- place and size

Vec2 Box::Size() const {
    const Box* p = Stretched(0) || Stretched(1) ? Parent() : nullptr;
    const Vec2 own = p ? (high_ - low_) * p->Size() + size_ : size_;
    return {given_.x < 0 ? own.x : given_.x, given_.y < 0 ? own.y : given_.y};
}
Rect Box::Inside() const {
    const Vec2 size = Size(), low = size * pivot_ * -1;
    return Rect::Of(low, low + size);
}
Vec2 Box::Held() const {
    const Box* p = Parent();
    const Vec2 part = low_ + (high_ - low_) * pivot_;
    return p ? p->Inside().At({given_.x < 0 ? part.x : 0, given_.y < 0 ? part.y : 0}) : Vec2{};
}
Vec3 Box::InWorld(Vec2 part) const { return Where()->World() * Vec3(Inside().At(part)); }
Vec2 Box::At() const { return at_ + Where()->Position().Flat() - put_; }
void Box::Hang() {
    at_ = At();
    put_ = Held() + at_;
    const Vec3 now = Where()->Position();
    if (!(now.Flat() == put_)) Where()->SetPosition({put_.x, put_.y, now.z});
}
void Box::OnNewParent(Keep keep) {
    if (Where()->IsActive()) Enlist();
    const Vec2 given = std::exchange(given_, {-1, -1});
    const bool was_in_group = given.x >= 0 || given.y >= 0;
    if (keep == Keep::World)
        for (const int axis : {0, 1}) {  // as large as it was
            if (given[axis] >= 0) SetLength(axis, given[axis]);
            else if (Stretched(axis) && laid_[axis] >= 0) SetLength(axis, laid_[axis]);
        }
    if (keep == Keep::Local && !was_in_group) return;
    put_ = Where()->Position().Flat();  // its place in space counts, not its distance from the anchors
    at_ = put_ - Held();
}

void Box::SetAt(Vec2 v) {
    at_ = v;
    put_ = Where()->Position().Flat();
    Hang();
}
void Box::OnFieldsMoved() {
    SetAt(at_);
    Changed();
    Look();
}
void Box::SetPivot(Vec2 v) {
    pivot_ = v;
    Hang();
    Changed();
}
void Box::SetAnchors(Vec2 low, Vec2 high) {
    low_ = low;
    high_ = high;
    Hang();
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
    given_[axis] = length;
    at_[axis] = from + length * pivot_[axis];
    put_[axis] = Where()->Position().Flat()[axis];
}

// ---- what holds for all below

static bool IsHalf(float alpha) { return alpha > 0 && alpha < 1; }
void Box::SetAlpha(float a) {
    if (alpha_ == a) return;
    const bool goes_on = IsHalf(alpha_) && IsHalf(a) && together_ && Faded().together == together_;
    alpha_ = a;
    if (goes_on) *together_ = a;  // those who fade with it need not be told
    else Look();
}
void Box::Look() {
    EachPart([](BoxPart& p) { p.OnLook(); });
    for (auto& c : Where()->Children()) {
        if (c->box) {
            c->box->Look();
            continue;
        }
        c->Each([](SceneObject& o) {  // sprites ask the boxes anew
            for (auto& b : o.Behaviours()) b->OnMoved();
        });
    }
}
// The highest half-faded box fades as one picture. Those inside it that are half faded too fade piece by piece
// meanwhile.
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
        left = left ? left->Common(r) : r;
    }
    return left;
}

// ---- settling

std::vector<Box*> Box::Roots() {
    std::vector<Box*> all;
    for (const auto& b : roots)
        if (b) b->listed_ = false;
    std::erase_if(roots, [&](const Handle<Box>& handle) {  // also those that were switched off and on, and came twice
        Box* b = handle.Get();
        if (!b || b->listed_ || !b->Where()->IsActive() || b->Parent()) return true;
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
const Wish& Box::Wants(int axis) {
    if (!measured_[axis]) {
        Wish& w = wish_[axis] = {size_[axis], size_[axis], 0};
        EachPart([&](BoxPart& p) { p.Measure(axis, w); });
        measured_[axis] = true;
    }
    return wish_[axis];
}
void Box::Settle(int axis) {
    EachPart([&](BoxPart& p) { p.Resize(axis); });
    Hang();
    const float length = Size()[axis];
    const bool resized = laid_[axis] != length;
    if (!dirty_[axis] && !resized) return;
    if (axis == 0 && resized && !parts_.empty()) Changed(1);  // the height may follow the width
    laid_[axis] = length;
    dirty_[axis] = false;
    EachPart([&](BoxPart& p) { p.Arrange(axis); });
    for (auto& c : Where()->Children())
        if (c->box && c->IsOn()) c->box->Settle(axis);
    if (resized && clips) Look();
}
void Box::SettleNow() {
    constexpr int kTries = 4;  // a part that changes its mind each time must not hang the game
    for (int i = 0; i < kTries && !Settled(); ++i) {
        Settle(0);
        Settle(1);
    }
}
void Box::SettleAll() {
    for (const auto& root : std::exchange(changed_roots, {}))
        if (Box* b = root.Get(); b && b->Where()->IsActive()) b->SettleNow();
}
