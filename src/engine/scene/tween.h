// Tweens: values and calls over time. `Tween(this)` makes one; it is owned and tagged by `this`, takes its first step
// in the next tween pass, never inside the call that made it, and ends with its owner.
//
//     Tween(this).Append(MoveTo(view, cell, 0.3).Ease(Ease::OutBack))
//         .Insert(0.1, To(view, &View::Alpha, &View::SetAlpha, 0, 0.2))  // at 0.1 s
//         .Call([this] { Land(); })                                      // after all so far
//         .OnEnd([this] { Unlock(); });                                  // however it ends
//
// Start values are read when a tween first starts; loops go back to them. Kill stops at the current value, and of the
// calls only OnEnd runs. Complete sets the end values and runs every pending call before it returns. A call may kill,
// complete or restart its own tween. Calls at equal times run in the order added. A running tween can't be changed.
#pragma once
#include <functional>
#include <string_view>
#include <vector>
#include "engine/base/clock.h"
#include "engine/base/ease.h"
#include "engine/base/later.h"

using Hook = std::function<void()>;

namespace detail {
struct Node;
class Running;
}  // namespace detail

// One kind of tween is one small class with one Step.
class Tweener {
public:
    virtual ~Tweener() = default;
    virtual void Begin() {}           // reads its start values
    virtual void Step(double k) = 0;  // 0 to 1, eased
};

// A tween that is not yet placed in time, with its options.
class Part {
public:
    Part(double seconds, std::unique_ptr<Tweener> t);
    Part(Part&&) noexcept;
    ~Part();
    Part&& Ease(Ease::Fn e) &&;
    Part&& Loop(int n = -1) &&;  // endless unless told; back to the start each time
    Part&& Yoyo(int n = -1) &&;  // there and back; each way counts
    Part&& OnStart(Hook f) &&;
    Part&& OnStep(Hook f) &&;
    Part&& OnComplete(Hook f) &&;
    Part&& OnEnd(Hook f) &&;
    std::unique_ptr<detail::Node> node;
};

class Tag {  // an object, also one that is gone, or a text
public:
    template <class T>
    requires std::derived_from<T, Object> Tag(const T* o) : use(o ? o->UseId() : 0), life(o ? o->Id() : 0) {}
    template <class T>
    Tag(const Handle<T>& h) : use(h ? h->UseId() : h.Id()), life(h ? h->Id() : h.Id()) {}
    template <class T>
    Tag(const std::shared_ptr<T>& o) : Tag(o.get()) {}
    Tag(std::string_view text) : use(std::hash<std::string_view>{}(text) | 1ULL << 63), life(use) {}
    Tag(const char* text) : Tag(std::string_view(text)) {}
    Tag(const std::string& text) : Tag(std::string_view(text)) {}
    bool Is(ObjectId id) const { return id == use || id == life; }
    ObjectId use, life;
};

class Tween {
public:
    explicit Tween(Object* owner);
    Tween& Tagged(const ::Tag& tag);
    Tween& Append(Part p);
    Tween& Insert(double at, Part p);
    Tween& Append(Tween inner);  // from here on it obeys only this one
    Tween& Insert(double at, Tween inner);
    Tween& Wait(double seconds);
    Tween& Call(Hook f);
    Tween& CallAt(double at, Hook f);
    Tween& Ease(Ease::Fn e);  // over the whole; linear unless told
    Tween& Loop(int n = -1);
    Tween& Yoyo(int n = -1);
    Tween& StartAt(double seconds);  // in the middle, as if that time had passed
    Tween& Speed(double s);
    Tween& RealTime();  // goes on while scaled time stands still
    Tween& OnStep(Hook f);
    Tween& OnComplete(Hook f);
    Tween& OnEnd(Hook f);

    static void Kill(const ::Tag& tag);
    static void KillAll();
    static void Complete(const ::Tag& tag);  // an endless one is killed
    static void Restart(const ::Tag& tag);
    static void Pause(const ::Tag& tag, bool on = true);
    static bool Runs(const ::Tag& tag);

private:
    friend struct Frame;
    static void Update(double dt, double real);
    Tween& Put(Time at, std::unique_ptr<detail::Node> n);
    std::unique_ptr<detail::Node> Inner();
    detail::Running& Open();
    std::shared_ptr<detail::Running> running_;
};

template <class V>
V Lerp(const V& a, const V& b, double k) {
    if constexpr (std::integral<V>) return static_cast<V>(std::nearbyint(a + (static_cast<double>(b) - a) * k));
    else return static_cast<V>(a + (b - a) * k);
}

// Any value through its getter and setter; a target that is gone or back in its pool is left alone and time runs on.
template <class T, class Get, class Set>
Part To(T* target, Get get, Set set, std::type_identity_t<std::remove_cvref_t<std::invoke_result_t<Get, T*>>> end,
        double seconds) {
    using V = decltype(end);
    struct Value : Tweener {
        Handle<T> target;
        Get get;
        Set set;
        V from{}, end;
        Value(T* t, Get g, Set s, V e) : target(InThisUse(t)), get(g), set(s), end(e) {}
        void Begin() override {
            if (T* t = target.Get()) from = std::invoke(get, t);
        }
        void Step(double k) override {
            if (T* t = target.Get()) std::invoke(set, t, Lerp(from, end, k));
        }
    };
    return {seconds, std::make_unique<Value>(target, get, set, end)};
}
template <class T, class Get, class Set, class V>
Part To(const Handle<T>& target, Get get, Set set, const V& end, double seconds) {
    return To(target.Get(), get, set, end, seconds);
}

// From one value to another, handed to `step`.
template <class V, class F>
Part Count(V from, std::type_identity_t<V> to, double seconds, F step) {
    struct Counter : Tweener {
        V from, to;
        F step;
        Counter(V a, V b, F f) : from(a), to(b), step(std::move(f)) {}
        void Step(double k) override { step(Lerp(from, to, k)); }
    };
    return {seconds, std::make_unique<Counter>(from, to, std::move(step))};
}
