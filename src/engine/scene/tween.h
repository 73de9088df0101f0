// Tweens: values and calls over time. `Tween(this)` makes one; it is owned and tagged by `this`,
// takes its first step in the next tween pass, never inside the call that made it, and ends with its owner.
#pragma once
#include <algorithm>
#include <cmath>
#include <limits>
#include "engine/base/clock.h"
#include "engine/base/later.h"

namespace Ease {
using Fn = double (*)(double);
inline double Linear(double t) { return t; }
inline double OutQuad(double t) { return t * (2 - t); }
inline double InBack(double t) { return t * t * (2.70158 * t - 1.70158); }
inline double OutBack(double t) { return 1 - InBack(1 - t); }
inline constexpr Fn kDefault = OutQuad;
}  // namespace Ease

using Hook = std::function<void()>;

namespace detail {
class Running;

// Something that lasts: one round of `length` seconds, played `loops` times.
struct Node {
    Time length = 0;
    int loops = 1;  // -1: endless
    bool yoyo = false;
    Ease::Fn ease = Ease::Linear;
    Hook on_start, on_step, on_complete, on_end;
    int round = 0;
    bool begun = false, done = false;

    virtual ~Node() = default;
    virtual void Begin() {}
    virtual bool Show(Running&, Time t, bool forward) = 0;    // t into the round; false: it was ended meanwhile
    virtual void Rewind() {}                                  // back to how the round began
    virtual void Ended(Running&);
    Time Total() const { return loops < 0 ? std::numeric_limits<Time>::max() : length * loops; }
    bool GoTo(Running&, Time time);
    void Reset() { round = 0; done = false; }
};

struct Item { Time at; std::unique_ptr<Node> node; };

struct Group : Node {
    std::vector<Item> items;
    void Put(Time at, std::unique_ptr<Node> n) {
        length = std::max(length, at + (n->loops < 0 ? n->length : n->Total()));
        auto i = std::upper_bound(items.begin(), items.end(), at, [](Time a, const Item& b) { return a < b.at; });
        items.insert(i, {at, std::move(n)});
    }
    bool Show(Running& r, Time t, bool forward) override {
        if (forward) {
            for (auto& i : items)
                if (!i.node->done && t >= i.at && !i.node->GoTo(r, t - i.at)) return false;
        } else {
            for (auto i = items.rbegin(); i != items.rend(); ++i)
                if (i->node->begun && t < i->at + i->node->length) i->node->Show(r, std::clamp<Time>(t - i->at, 0, i->node->length), false);
        }
        return true;
    }
    void Rewind() override {
        for (auto i = items.rbegin(); i != items.rend(); ++i) { if (i->node->begun) i->node->Rewind(); i->node->Reset(); }
    }
    void Ended(Running& r) override { for (auto& i : items) i.node->Ended(r); Node::Ended(r); }
};

class Running {
public:
    ObjectId owner, tag;
    Group root;
    Time time = 0;
    double speed = 1;
    bool real_time = false, paused = false, dead = false, finishing = false;
    int epoch = 0;

    // Runs what the owner gave; false when the tween was killed, completed or restarted by it.
    bool Call(const Hook& f) {
        if (!f) return true;
        if (!slots.Has(owner)) { dead = true; return false; }
        const int e = epoch;
        Guarded(f);
        return e == epoch;
    }
    void Advance(Time dt) {
        if (!slots.Has(owner)) { dead = true; return; }
        time += speed == 1 ? dt : std::llround(dt * speed);
        if (root.GoTo(*this, time) && root.done) Finish();
    }
    void Finish() {
        dead = true; ++epoch;
        if (slots.Has(owner)) root.Ended(*this);
    }
    void Kill() { if (!dead) Finish(); }
    void Complete() {
        if (dead || finishing) return;
        if (root.loops < 0) return Kill();
        finishing = true; ++epoch;
        root.round = root.loops - 1;
        if (root.GoTo(*this, root.Total()) && !dead) Finish();
    }
    void Restart() {
        ++epoch; time = 0; paused = false;
        root.Rewind(); root.Reset();
    }
};

inline void Node::Ended(Running& r) { if (on_end && slots.Has(r.owner)) Guarded(std::exchange(on_end, {})); }
inline bool Node::GoTo(Running& r, Time time) {
    if (!begun) { begun = true; Begin(); if (!r.Call(on_start)) return false; }
    if (length <= 0) {
        if (loops < 0) throw std::logic_error("an endless tween needs a length");
        done = true;
        return Show(r, 0, true) && r.Call(on_step) && r.Call(on_complete);
    }
    while ((loops < 0 || round + 1 < loops) && time >= (round + 1) * length) {
        const bool forward = !yoyo || round % 2 == 0;
        if (!Show(r, forward ? length : 0, forward)) return false;
        ++round;
        if (!yoyo) Rewind();
    }
    const bool forward = !yoyo || round % 2 == 0;
    const double part = std::clamp(static_cast<double>(time - round * length) / length, 0.0, 1.0);
    const Time k = ease == Ease::Linear ? std::min(time - round * length, length) : std::llround(ease(part) * length);
    const bool over = time >= Total();
    if (!Show(r, forward ? k : length - k, forward) || !r.Call(on_step)) return false;
    if (over) { done = true; return r.Call(on_complete); }
    return true;
}

struct CallNode : Node {
    Hook f;
    bool Show(Running& r, Time, bool forward) override {
        if (!forward) return true;
        done = true;  // before the call: it may complete its own tween
        return r.Call(f);
    }
};

inline std::vector<std::shared_ptr<Running>> running;
}  // namespace detail

// One kind of tween is one small class with one Step.
class Tweener {
public:
    virtual ~Tweener() = default;
    virtual void Begin() {}            // reads its start values
    virtual void Step(double k) = 0;   // 0 to 1, eased
};

// A tween that is not yet placed in time, with its options.
class Part {
public:
    Part(double seconds, std::unique_ptr<Tweener> t) {
        struct Leaf : detail::Node {
            std::unique_ptr<Tweener> t;
            void Begin() override { t->Begin(); }
            bool Show(detail::Running&, Time at, bool) override { t->Step(length > 0 ? static_cast<double>(at) / length : 1); return true; }
            void Rewind() override { t->Step(0); }
        };
        auto leaf = std::make_unique<Leaf>();
        leaf->t = std::move(t);
        leaf->length = Micro(seconds);
        leaf->ease = Ease::kDefault;
        node = std::move(leaf);
    }
    Part&& Ease(Ease::Fn e) && { node->ease = e; return std::move(*this); }
    Part&& Loop(int n) && { node->loops = n; return std::move(*this); }
    Part&& Yoyo(int n) && { node->loops = n; node->yoyo = true; return std::move(*this); }
    Part&& OnStart(Hook f) && { node->on_start = std::move(f); return std::move(*this); }
    Part&& OnStep(Hook f) && { node->on_step = std::move(f); return std::move(*this); }
    Part&& OnComplete(Hook f) && { node->on_complete = std::move(f); return std::move(*this); }
    Part&& OnEnd(Hook f) && { node->on_end = std::move(f); return std::move(*this); }
    std::unique_ptr<detail::Node> node;
};

class Tag {  // an object, or a text
public:
    template <class T> requires std::derived_from<T, Object>
    Tag(const T* o) : use(o->UseId()), life(o->Id()) {}
    template <class T> Tag(const Handle<T>& h) : Tag(&*h) {}
    template <class T> Tag(const std::shared_ptr<T>& h) : Tag(&*h) {}
    Tag(std::string_view text) : use(std::hash<std::string_view>{}(text) | 1ull << 63), life(use) {}
    Tag(const char* text) : Tag(std::string_view(text)) {}
    bool Is(ObjectId id) const { return id == use || id == life; }
    ObjectId use, life;
};

class Tween {
public:
    explicit Tween(Object* owner) : r_(std::make_shared<detail::Running>()) {
        r_->owner = r_->tag = owner->UseId();
        detail::running.push_back(r_);
    }
    Tween& Tagged(const ::Tag& t) { Open().tag = t.use; return *this; }
    Tween& Append(Part p) { return Put(Open().root.length, std::move(p.node)); }
    Tween& Insert(double at, Part p) { return Put(Micro(at), std::move(p.node)); }
    Tween& Wait(double s) { Open().root.length += Micro(s); return *this; }
    Tween& Call(Hook f) { return PutCall(Open().root.length, std::move(f)); }
    Tween& CallAt(double at, Hook f) { return PutCall(Micro(at), std::move(f)); }
    Tween& Append(Tween t) { return Put(Open().root.length, t.Inner()); }
    Tween& Insert(double at, Tween t) { return Put(Micro(at), t.Inner()); }
    Tween& Ease(Ease::Fn e) { Open().root.ease = e; return *this; }
    Tween& Loop(int n = -1) { Open().root.loops = n; return *this; }
    Tween& Yoyo(int n = -1) { Open().root.yoyo = true; return Loop(n); }
    Tween& Speed(double s) { Open().speed = s; return *this; }
    Tween& RealTime() { Open().real_time = true; return *this; }
    Tween& OnStep(Hook f) { Open().root.on_step = std::move(f); return *this; }
    Tween& OnComplete(Hook f) { Open().root.on_complete = std::move(f); return *this; }
    Tween& OnEnd(Hook f) { Open().root.on_end = std::move(f); return *this; }

    static void Kill(const ::Tag& t) { for (auto& r : Find(t)) r->Kill(); }
    static void KillAll() { for (auto& r : std::vector(detail::running)) r->Kill(); }  // a reload of the game
    static void Complete(const ::Tag& t) { for (auto& r : Find(t)) r->Complete(); }
    static void Restart(const ::Tag& t) { for (auto& r : Find(t)) r->Restart(); }
    static void Pause(const ::Tag& t, bool on = true) { for (auto& r : Find(t)) r->paused = on; }
    static bool Runs(const ::Tag& t) {
        for (auto& r : detail::running) if (!r->dead && !r->root.done && t.Is(r->tag)) return true;
        return false;
    }
    static void Update(double dt, double real) {
        const std::size_t n = detail::running.size();  // those made meanwhile wait for the next pass
        for (std::size_t i = 0; i < n; ++i) {
            auto r = detail::running[i];
            if (!r->dead && !r->paused) Guarded([&] { r->Advance(Micro(r->real_time ? real : dt)); });
        }
        std::erase_if(detail::running, [](auto& r) { return r->dead; });
    }

private:
    Tween& Put(Time at, std::unique_ptr<detail::Node> n) { Open().root.Put(at, std::move(n)); return *this; }
    Tween& PutCall(Time at, Hook f) {
        auto c = std::make_unique<detail::CallNode>();
        c->f = std::move(f);
        return Put(at, std::move(c));
    }
    std::unique_ptr<detail::Node> Inner() {  // from here on it obeys only the outer one
        std::erase(detail::running, r_);
        return std::make_unique<detail::Group>(std::move(Open().root));
    }
    detail::Running& Open() {
        if (r_->root.begun) throw std::logic_error("a tween that runs can't be changed");
        return *r_;
    }
    static std::vector<std::shared_ptr<detail::Running>> Find(const ::Tag& t) {
        std::vector<std::shared_ptr<detail::Running>> found;
        for (auto& r : detail::running) if (!r->dead && t.Is(r->tag)) found.push_back(r);
        return found;
    }
    std::shared_ptr<detail::Running> r_;
};

template <class V> V Lerp(const V& a, const V& b, double k) {
    if constexpr (std::integral<V>) return static_cast<V>(std::nearbyint(a + (static_cast<double>(b) - a) * k));
    else return static_cast<V>(a + (b - a) * k);
}

// Any value through its getter and setter; a target that is gone is left alone and time runs on.
template <class T, class Get, class Set>
Part To(T* target, Get get, Set set, std::type_identity_t<std::remove_cvref_t<std::invoke_result_t<Get, T*>>> end, double seconds) {
    using V = decltype(end);
    struct Value : Tweener {
        Handle<T> target; Get get; Set set; V from{}, end;
        Value(T* t, Get g, Set s, V e) : target(t), get(g), set(s), end(e) {}
        void Begin() override { if (T* t = target.Get()) from = std::invoke(get, t); }
        void Step(double k) override { if (T* t = target.Get()) std::invoke(set, t, Lerp(from, end, k)); }
    };
    return {seconds, std::make_unique<Value>(target, get, set, end)};
}
// From one value to another, handed to `step`.
template <class V, class F>
Part Count(V from, std::type_identity_t<V> to, double seconds, F step) {
    struct Counter : Tweener {
        V from, to; F step;
        Counter(V a, V b, F f) : from(a), to(b), step(std::move(f)) {}
        void Step(double k) override { step(Lerp(from, to, k)); }
    };
    return {seconds, std::make_unique<Counter>(from, to, std::move(step))};
}
