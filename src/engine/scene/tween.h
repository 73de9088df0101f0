// A tween changes values and calls functions over time. `Tween(this)` creates a tween that belongs to `this`: if `this`
// is destroyed or returns to its pool, the tween ends without calling any callbacks. Tween::Kill(this) and similar
// functions find all tweens of `this`, except those with another tag (see Tagged). A tween makes its first step in the
// next Tween::Update(), never inside the call that creates the tween.
//
//     Tween(this).Append(MoveTo(view, cell, 0.3).Ease(Ease::OutBack))
//         .Insert(0.1, To(view, &View::Alpha, &View::SetAlpha, 0, 0.2))  // Starts at 0.1 s.
//         .Call([this] { Land(); })                                      // After everything added so far.
//         .OnEnd([this] { Unlock(); });                                  // At the end, also if killed.
//
// The start value of a Part is read when this Part starts, not when the whole tween starts. Each loop begins with the
// same start values again.
// Kill stops a tween at the present values, and runs only its OnEnd callbacks.
// Complete sets the end values, and runs all remaining callbacks before it returns.
// A callback may kill, complete or restart its own tween. Callbacks at equal times run in the order in which they were
// added. A tween can't be changed after its start.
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

// Changes a value during a tween. Derive from this class for changes that To() and Count() can't describe.
class Tweener {
public:
    virtual ~Tweener() = default;
    virtual void Begin() {}           // Reads the start value.
    virtual void Step(double k) = 0;  // `k`: progress from 0 to 1, after easing.
};

// A single change of a value, with its options. Does nothing until it is added to a Tween.
class Part {
public:
    Part(double seconds, std::unique_ptr<Tweener> t);
    Part(Part&&) noexcept;
    ~Part();
    Part&& Ease(Ease::Fn e) &&;  // Default: OutQuad.
    Part&& Loop(int n = -1) &&;  // Plays `n` times, each time from the start value. -1: endless.
    Part&& Yoyo(int n = -1) &&;  // Plays forward and back in turn. Each direction counts as one of `n`.
    Part&& OnStart(Hook f) &&;
    Part&& OnStep(Hook f) &&;
    Part&& OnComplete(Hook f) &&;
    Part&& OnEnd(Hook f) &&;  // Called at the end of the whole tween, also if killed.
    std::unique_ptr<detail::Node> node;
};

// Identifies tweens, for Kill() and similar functions: by their owner, or by the object or text given to Tagged(). The
// object may be destroyed already.
class Tag {
public:
    template <class T>
        requires std::derived_from<T, Object>
    Tag(const T* o) : use(o ? o->UseId() : 0), life(o ? o->Id() : 0) {}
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
    // Kill() and similar functions then find the tween by `tag`, and no longer by its owner.
    Tween& Tagged(const ::Tag& tag);
    Tween& Append(Part p);
    Tween& Insert(double at, Part p);
    // Makes `inner` a part of this tween. The owner, tag, speed and time settings of `inner` no longer apply. Its OnEnd
    // callbacks run at the end of this tween.
    Tween& Append(Tween inner);
    Tween& Insert(double at, Tween inner);
    Tween& Wait(double seconds);
    Tween& Call(Hook f);
    Tween& CallAt(double at, Hook f);
    Tween& Ease(Ease::Fn e);  // For the whole tween. Default: linear.
    Tween& Loop(int n = -1);
    Tween& Yoyo(int n = -1);
    Tween& StartAt(double seconds);  // Starts as if `seconds` had already passed.
    Tween& Speed(double s);
    Tween& RealTime();  // Ignores Clock::scale.
    Tween& OnStep(Hook f);
    Tween& OnComplete(Hook f);
    Tween& OnEnd(Hook f);

    static void Kill(const ::Tag& tag);
    static void KillAll();
    static void Complete(const ::Tag& tag);  // Kills endless tweens, as they have no end.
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

// Changes a value through its getter and setter. If `target` is destroyed or returns to its pool, the setter isn't
// called any more, but the tween goes on.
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

// Calls `step` with values that change from `from` to `to`.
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
