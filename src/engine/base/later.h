// Later: a callback that belongs to an object: {this, &Shop::OnReply} or {this, [this](const Reply& r) { ... }}. Does
// nothing once that object is destroyed. For objects from a pool see Object::BeginUse.
#pragma once
#include "engine/base/object.h"

namespace detail {
void LogThrown(const std::type_info& whose, const std::exception& e);
}

// Runs `f`. If `f` throws an exception, logs it and returns normally. The log names the class `whose`. The version
// without `whose` names the function in which `f` is written.
template <class F>
void Guarded(const std::type_info& whose, F&& f) {
    try {
        f();
    } catch (const std::exception& e) { detail::LogThrown(whose, e); }
}
template <class O, class F>
void Guarded(const O& whose, F&& f) {
    Guarded(typeid(whose), f);
}
template <class F>
void Guarded(F&& f) {
    Guarded(typeid(F), f);
}

template <class... A>
class Later;

namespace detail {
template <class T>
struct IsLater : std::false_type {};
template <class... A>
struct IsLater<Later<A...>> : std::true_type {};

// Calls f(args...), or f() if `f` takes no arguments.
template <class F, class... A>
void CallWith(F& f, A&... a) {
    if constexpr (std::invocable<F&, A&...>) std::invoke(f, a...);
    else if constexpr (std::invocable<F&>) std::invoke(f);
    else static_assert(sizeof(F) == 0, "the handler's arguments don't fit");
}
template <class O, class F, class... A>
void CallOn(O* o, F& f, A&... a) {
    if constexpr (std::is_member_function_pointer_v<F>) {
        if constexpr (std::invocable<F&, O*, A&...>) std::invoke(f, o, a...);
        else if constexpr (std::invocable<F&, O*>) std::invoke(f, o);
        else static_assert(sizeof(F) == 0, "the handler's arguments don't fit");
    } else CallWith(f, a...);
}

template <class... A>
struct Call {
    ObjectId owner = 0;  // The owner's UseId(). 0: the callback has no owner and always runs.
    ObjectId life = 0;   // The owner's Id(), for Signal::Disconnect.
    bool on = true;
    virtual ~Call() = default;
    virtual void Run(A&... a) = 0;
    bool Live() const { return on && (owner == 0 || slots.Has(owner)); }
};
template <class O, class F, class... A>
struct CallOf : Call<A...> {
    O* o;
    F f;
    CallOf(O* o, F&& f) : o(o), f(std::move(f)) {}
    void Run(A&... a) override { CallOn(o, f, a...); }
};
template <class F, class... A>
struct FreeCall : Call<A...> {
    F f;
    explicit FreeCall(F&& f) : f(std::move(f)) {}
    void Run(A&... a) override { CallWith(f, a...); }
};
}  // namespace detail

// Always{[piece] { ... }}: a callback without an owner, which always runs. Capture only values and shared_ptrs: other
// objects may be destroyed before the call.
template <class F>
struct Always {
    F f;
};
template <class F>
Always(F) -> Always<F>;

template <class... A>
class Later {
public:
    using Body = detail::Call<A...>;
    Later() = default;
    Later(std::nullptr_t) {}

    template <class O, class F>
        requires std::derived_from<O, Object>
    Later(O* owner, F f) {
        body_ = std::make_shared<detail::CallOf<O, F, A...>>(owner, std::move(f));
        const Object& object = *owner;  // Needed because `O` may hide Id() and UseId() with members of its own.
        body_->owner = object.UseId();
        body_->life = object.Id();
    }
    template <class F>
    Later(Always<F> f) {
        body_ = std::make_shared<detail::FreeCall<F, A...>>(std::move(f.f));
    }
    template <class F>
        requires(!detail::IsLater<std::remove_cvref_t<F>>::value && !std::is_null_pointer_v<F>)
    Later(F) {
        static_assert(sizeof(F) == 0,
                      "a callback needs an owner: {this, [this] {...}}, or Always{[value] {...}} if it has none");
    }

    explicit operator bool() const { return body_ && body_->Live(); }
    void operator()(A... a) const {
        if (!body_ || !body_->Live()) return;
        auto keep = body_;  // Keeps the callback alive, even if it clears or replaces this Later.
        Guarded(*keep, [&] { keep->Run(a...); });
    }
    // Calls at most once: this Later is already empty when the callback runs, so the callback may set a new one.
    void Once(A... a) { std::exchange(*this, {})(a...); }

    const std::shared_ptr<Body>& body() const { return body_; }

private:
    std::shared_ptr<Body> body_;
};
