// A queue of callbacks for the main thread. Other threads pass their results to the game with Post(); the callbacks run
// at the start of a frame. So a function that starts slow work always returns before the callback with the result runs.
// Callbacks from other threads should capture only plain values.
#pragma once
#include <functional>
#include <type_traits>
#include "engine/base/later.h"

struct MainThread {
    using Call = std::function<void()>;
    static void Post(Call call);  // May be called on any thread.
    static void Deliver();        // Called once per frame. Runs all callbacks posted so far, in order.
};

// Runs `work` on another thread, then calls `done` with the result on the main thread. One thread does all work, in the
// order of the calls. `work` must not use any Object: copy the values that it needs. If `work` throws an exception, the
// exception is logged and `done` isn't called.
struct Background {
    template <class Work>
    static void Run(Work work, Later<const std::invoke_result_t<Work>&> done) {
        // `done` must be destroyed on the main thread. So it moves into the callback that is returned.
        Start([work = std::move(work), done = std::move(done)]() mutable -> MainThread::Call {
            try {
                return [value = work(), done = std::move(done)] { done(value); };
            } catch (const std::exception& e) {
                return [text = ClassName(typeid(Work)) + ": " + e.what(), done = std::move(done)] {
                    LogBook::Error(text);
                };
            }
        });
    }

private:
    static void Start(std::function<MainThread::Call()> work);
};
