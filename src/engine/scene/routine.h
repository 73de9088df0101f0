// Routines: coroutines that can wait for seconds or frames. A routine is a member function of a behaviour, such as
// `Routine Window::Reveal()`:
//     StartRoutine(Reveal());
//     auto reveal = Reveal(); co_await reveal;  // In another routine: waits until Reveal() ends.
// The variable is necessary: `co_await Reveal()` doesn't compile. A routine ends early if its behaviour is destroyed or
// deactivated.
#pragma once
#include <coroutine>
#include <exception>
#include "engine/scene/tween.h"

class Behaviour;
class Routine;
namespace detail {
struct Task;
struct Promise;
}  // namespace detail

class [[nodiscard]] Routine {
public:
    using Handle = std::coroutine_handle<detail::Promise>;
    explicit Routine(Handle h) : h_(h) {}
    Routine(Routine&& o) noexcept : h_(std::exchange(o.h_, {})) {}
    ~Routine() {
        if (h_) h_.destroy();
    }
    Handle h_;
};

struct Pause {
    enum Kind { None, Frame, FrameEnd, Scaled, Real } kind = None;
    Time left = 0;
};
inline Pause NextFrame() { return {Pause::Frame}; }
inline Pause EndOfFrame() { return {Pause::FrameEnd}; }
inline Pause Seconds(double s) { return {Pause::Scaled, Micro(s)}; }
inline Pause RealSeconds(double s) { return {Pause::Real, Micro(s)}; }

namespace detail {
struct Task {
    Routine root;
    // The innermost of the nested coroutines: the one to resume.
    std::coroutine_handle<Promise> leaf;
    Pause pause;
    std::uint64_t since = 0;  // Frame in which the wait began.
    ObjectId owner = 0;
    const std::type_info* starter = nullptr;  // Class of the behaviour that started the routine. For the log.
    bool stopped = false, finished = false, executing = false;
    std::vector<std::shared_ptr<Task>> waiters;
    explicit Task(Routine r) : root(std::move(r)) {}
    void Run();
    void Stop();
};
void WaitFor(Task* t, Task* other);
struct Promise {
    Task* task = nullptr;
    std::coroutine_handle<Promise> parent;
    std::exception_ptr error;
    Routine get_return_object() { return Routine(Routine::Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct Final {
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<Promise> h) noexcept {
                auto& p = h.promise();
                if (p.parent) p.task->leaf = p.parent;
                else p.task->finished = true;
            }
            void await_resume() noexcept {}
        };
        return Final{};
    }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
    auto await_transform(Pause p) {
        struct Wait {
            Task* t;
            Pause p;
            bool await_ready() { return false; }
            void await_suspend(std::coroutine_handle<>) { t->pause = p; }
            void await_resume() {}
        };
        return Wait{task, p};
    }
    // Waits for another routine. Takes only variables: g++ 12 destroys some temporaries twice if they are in the same
    // statement as a co_await.
    auto await_transform(Routine& child) {
        struct Wait {
            Task* t;
            Routine& child;
            bool await_ready() { return false; }
            void await_suspend(std::coroutine_handle<Promise> h) {
                child.h_.promise().task = t;
                child.h_.promise().parent = h;
                t->leaf = child.h_;
            }
            void await_resume() {
                if (auto e = child.h_.promise().error) std::rethrow_exception(e);
            }
        };
        return Wait{task, child};
    }
    void await_transform(std::shared_ptr<Task>&&) = delete;
    // Waits for a routine that was started by StartRoutine. If that routine is stopped, the waiting routine is stopped,
    // too.
    auto await_transform(std::shared_ptr<Task>& other) {
        struct Wait {
            Task* t;
            std::shared_ptr<Task> other;
            bool await_ready() { return other->finished; }
            void await_suspend(std::coroutine_handle<>) { WaitFor(t, other.get()); }
            void await_resume() {}
        };
        return Wait{task, other};
    }
};
inline std::vector<std::shared_ptr<Task>> tasks;
}  // namespace detail

using Started = std::shared_ptr<detail::Task>;

// A routine must be a member function of a behaviour and take its parameters by value.
template <class... A>
struct std::coroutine_traits<Routine, A...> {
    static_assert(sizeof...(A) > 1000,
                  "a routine is a member function of a behaviour, not a lambda or a free function");
    using promise_type = detail::Promise;
};
template <class O, class... A>
    requires std::derived_from<std::remove_cvref_t<O>, Behaviour>
struct std::coroutine_traits<Routine, O, A...> {
    static_assert(((!std::is_reference_v<A> && !std::is_pointer_v<A>) && ...),
                  "a routine outlives the call: take values, Handles or shared_ptrs, no references or pointers");
    using promise_type = detail::Promise;
};
