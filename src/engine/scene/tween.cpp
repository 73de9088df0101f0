#include "engine/scene/tween.h"
#include <algorithm>
#include <limits>

namespace detail {
// A part of a tween that takes time: `length` per loop, played `loops` times.
struct Node {
    Time length = 0;
    int loops = 1;  // -1: endless.
    bool yoyo = false;
    bool contains_endless = false;  // True if an inner node is endless, so that the first loop never ends.
    Ease::Fn ease = Ease::Linear;
    Hook on_start, on_step, on_complete, on_end;
    int loop_index = 0;
    bool begun = false, done = false;

    virtual ~Node() = default;
    virtual void Begin() {}
    // Shows the state at the time `t` of the loop. Returns false if a callback has killed, completed or restarted the
    // tween.
    virtual bool Show(Running&, Time t, bool forward) = 0;
    virtual void Rewind() {}      // Sets all values back to those at the start of the loop.
    virtual void ResetItems() {}  // Lets inner nodes play again. Changes no values.
    virtual void Ended(Running&);
    bool Endless() const { return contains_endless || loops < 0; }
    Time Total() const { return Endless() ? std::numeric_limits<Time>::max() : length * loops; }
    void Loop(int n) { loops = n == std::numeric_limits<int>::max() ? -1 : n; }
    bool GoTo(Running&, Time time);
    void Reset() {
        loop_index = 0;
        done = false;
        ResetItems();
    }
};

struct Group : Node {
    struct Item {
        Time at;
        std::unique_ptr<Node> node;
    };
    std::vector<Item> items;

    void Put(Time at, std::unique_ptr<Node> n) {
        length = std::max(length, at + (n->Endless() ? n->length : n->Total()));
        contains_endless |= n->Endless();
        const auto i = std::upper_bound(items.begin(), items.end(), at, [](Time a, const Item& b) { return a < b.at; });
        items.insert(i, {at, std::move(n)});
    }
    bool Show(Running& r, Time t, bool forward) override {
        if (forward) {
            for (auto& i : items)
                if (!i.node->done && t >= i.at && !i.node->GoTo(r, t - i.at)) return false;
        } else {
            for (auto i = items.rbegin(); i != items.rend(); ++i)
                if (i->node->begun && t < i->at + i->node->length)
                    i->node->Show(r, std::clamp<Time>(t - i->at, 0, i->node->length), false);
        }
        return true;
    }
    void Rewind() override {
        for (auto i = items.rbegin(); i != items.rend(); ++i) {
            if (i->node->begun) i->node->Rewind();
            i->node->Reset();
        }
    }
    void ResetItems() override {
        for (auto& i : items) i.node->Reset();
    }
    void Ended(Running& r) override {
        for (auto& i : items) i.node->Ended(r);
        Node::Ended(r);
    }
};

struct CallNode : Node {
    Hook f;
    bool Show(Running& r, Time, bool forward) override;
};

struct Leaf : Node {
    std::unique_ptr<Tweener> t;
    void Begin() override { t->Begin(); }
    bool Show(Running&, Time at, bool) override {
        t->Step(length > 0 ? static_cast<double>(at) / static_cast<double>(length) : 1);
        return true;
    }
    void Rewind() override { t->Step(0); }
};

class Running {
public:
    ObjectId owner = 0, tag = 0;
    Group root;
    Time time = 0;
    double speed = 1;
    bool real_time = false, paused = false, dead = false, finishing = false;
    int epoch = 0;

    // Runs a callback. Returns false if this callback has killed, completed or restarted the tween, or if the owner is
    // destroyed.
    bool Call(const Hook& f) {
        if (!f) return true;
        if (!slots.Has(owner)) {
            dead = true;
            return false;
        }
        const int e = epoch;
        Guarded(f.target_type(), f);
        return e == epoch;
    }
    void Advance(Time dt) {
        if (!slots.Has(owner)) {
            dead = true;
            return;
        }
        time += speed == 1 ? dt : std::llround(static_cast<double>(dt) * speed);
        if (root.GoTo(*this, time) && root.done) Finish();
    }
    void Finish() {
        dead = true;
        ++epoch;
        if (slots.Has(owner)) root.Ended(*this);
    }
    void Kill() {
        if (!dead) Finish();
    }
    void Complete() {
        if (dead || finishing) return;
        if (root.Endless()) return Kill();
        finishing = true;
        ++epoch;
        root.loop_index = root.loops - 1;
        if (root.GoTo(*this, root.Total()) && !dead) Finish();
    }
    void Restart() {
        ++epoch;
        time = 0;
        paused = false;
        root.Rewind();
        root.Reset();
    }
};

void Node::Ended(Running& r) {
    if (!on_end || !slots.Has(r.owner)) return;
    const Hook ended = std::exchange(on_end, {});
    Guarded(ended.target_type(), ended);
}

bool Node::GoTo(Running& r, Time at) {
    if (!begun) {
        begun = true;
        Begin();
        if (!r.Call(on_start)) return false;
    }
    if (length <= 0) {
        if (loops < 0) throw std::logic_error("an endless tween needs a length");
        done = true;
        return Show(r, 0, true) && r.Call(on_step) && r.Call(on_complete);
    }
    while (!contains_endless && (loops < 0 || loop_index + 1 < loops) && at >= (loop_index + 1) * length) {
        const bool forward = !yoyo || loop_index % 2 == 0;
        if (!Show(r, forward ? length : 0, forward)) return false;
        ++loop_index;
        if (!yoyo) Rewind();
        else if (loop_index % 2 == 0) ResetItems();
    }
    const bool forward = !yoyo || loop_index % 2 == 0;
    const double part =
        std::clamp(static_cast<double>(at - loop_index * length) / static_cast<double>(length), 0.0, 1.0);
    const Time k = contains_endless       ? at
                   : ease == Ease::Linear ? std::min(at - loop_index * length, length)
                                          : std::llround(ease(part) * static_cast<double>(length));
    const bool over = at >= Total();
    if (!Show(r, forward ? k : length - k, forward) || !r.Call(on_step)) return false;
    if (!over) return true;
    done = true;
    return r.Call(on_complete);
}

bool CallNode::Show(Running& r, Time, bool forward) {
    if (!forward) return true;
    done = true;  // Must be set before the call, because `f` may complete this tween and must not run twice.
    return r.Call(f);
}

namespace {
std::vector<std::shared_ptr<Running>> running;

std::vector<std::shared_ptr<Running>> Find(const ::Tag& t) {
    std::vector<std::shared_ptr<Running>> found;
    for (auto& r : running)
        if (!r->dead && t.Is(r->tag)) found.push_back(r);
    return found;
}
}  // namespace
}  // namespace detail

using detail::running;

Part::Part(double seconds, std::unique_ptr<Tweener> t) {
    auto leaf = std::make_unique<detail::Leaf>();
    leaf->t = std::move(t);
    leaf->length = Micro(seconds);
    leaf->ease = Ease::kDefault;
    node = std::move(leaf);
}
Part::Part(Part&&) noexcept = default;
Part::~Part() = default;
Part&& Part::Ease(Ease::Fn e) && {
    node->ease = e;
    return std::move(*this);
}
Part&& Part::Loop(int n) && {
    node->Loop(n);
    return std::move(*this);
}
Part&& Part::Yoyo(int n) && {
    node->yoyo = true;
    return std::move(*this).Loop(n);
}
Part&& Part::OnStart(Hook f) && {
    node->on_start = std::move(f);
    return std::move(*this);
}
Part&& Part::OnStep(Hook f) && {
    node->on_step = std::move(f);
    return std::move(*this);
}
Part&& Part::OnComplete(Hook f) && {
    node->on_complete = std::move(f);
    return std::move(*this);
}
Part&& Part::OnEnd(Hook f) && {
    node->on_end = std::move(f);
    return std::move(*this);
}

Tween::Tween(Object* owner) : running_(std::make_shared<detail::Running>()) {
    running_->owner = running_->tag = owner->UseId();
    running.push_back(running_);
}
detail::Running& Tween::Open() {
    if (running_->root.begun) throw std::logic_error("a tween can't be changed once it has started");
    return *running_;
}
Tween& Tween::Put(Time at, std::unique_ptr<detail::Node> n) {
    Open().root.Put(at, std::move(n));
    return *this;
}
std::unique_ptr<detail::Node> Tween::Inner() {
    std::erase(running, running_);
    return std::make_unique<detail::Group>(std::move(Open().root));
}
Tween& Tween::Tagged(const ::Tag& tag) {
    Open().tag = tag.use;
    return *this;
}
Tween& Tween::Append(Part p) { return Put(Open().root.length, std::move(p.node)); }
Tween& Tween::Insert(double at, Part p) { return Put(Micro(at), std::move(p.node)); }
Tween& Tween::Append(Tween inner) { return Put(Open().root.length, inner.Inner()); }
Tween& Tween::Insert(double at, Tween inner) { return Put(Micro(at), inner.Inner()); }
Tween& Tween::Wait(double seconds) {
    Open().root.length += Micro(seconds);
    return *this;
}
Tween& Tween::Call(Hook f) {
    auto call = std::make_unique<detail::CallNode>();
    call->f = std::move(f);
    return Put(Open().root.length, std::move(call));
}
Tween& Tween::CallAt(double at, Hook f) {
    auto call = std::make_unique<detail::CallNode>();
    call->f = std::move(f);
    return Put(Micro(at), std::move(call));
}
Tween& Tween::Ease(Ease::Fn e) {
    Open().root.ease = e;
    return *this;
}
Tween& Tween::Loop(int n) {
    Open().root.Loop(n);
    return *this;
}
Tween& Tween::Yoyo(int n) {
    Open().root.yoyo = true;
    return Loop(n);
}
Tween& Tween::StartAt(double seconds) {
    Open().time = Micro(seconds);
    return *this;
}
Tween& Tween::Speed(double s) {
    Open().speed = s;
    return *this;
}
Tween& Tween::RealTime() {
    Open().real_time = true;
    return *this;
}
Tween& Tween::OnStep(Hook f) {
    Open().root.on_step = std::move(f);
    return *this;
}
Tween& Tween::OnComplete(Hook f) {
    Open().root.on_complete = std::move(f);
    return *this;
}
Tween& Tween::OnEnd(Hook f) {
    Open().root.on_end = std::move(f);
    return *this;
}

void Tween::Kill(const ::Tag& t) {
    for (auto& r : detail::Find(t)) r->Kill();
}
void Tween::KillAll() {
    for (auto& r : std::vector(running)) r->Kill();
}
void Tween::Complete(const ::Tag& t) {
    for (auto& r : detail::Find(t)) r->Complete();
}
void Tween::Restart(const ::Tag& t) {
    for (auto& r : detail::Find(t)) r->Restart();
}
void Tween::Pause(const ::Tag& t, bool on) {
    for (auto& r : detail::Find(t)) r->paused = on;
}
bool Tween::Runs(const ::Tag& t) {
    return std::any_of(running.begin(), running.end(),
                       [&](auto& r) { return !r->dead && !r->root.done && t.Is(r->tag); });
}
void Tween::Update(double dt, double real) {
    // Tweens created during this loop start in the next frame.
    const std::size_t n = running.size();
    for (std::size_t i = 0; i < n && i < running.size(); ++i) {
        const auto r = running[i];
        if (r->dead || r->paused) continue;
        bool broken = true;
        Guarded([&] {
            r->Advance(Micro(r->real_time ? real : dt));
            broken = false;
        });
        if (broken) r->Kill();  // Otherwise the same exception would be thrown in every frame.
    }
    // Remove ended tweens from the list before destroying them: destructors may search for tweens or start new ones.
    const auto over = std::stable_partition(running.begin(), running.end(), [](auto& r) { return !r->dead; });
    const std::vector ended(std::make_move_iterator(over), std::make_move_iterator(running.end()));
    running.erase(over, running.end());
}
