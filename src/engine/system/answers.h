// Answers from outside: what other threads have for the game. They leave a call here, with plain values in it, and the
// frame makes it at its start. Whoever asked gets the answer on a later frame, never inside the asking.
#pragma once
#include <functional>
#include <type_traits>
#include "engine/base/later.h"

struct Answers {
    using Call = std::function<void()>;
    static void Post(Call call);  // from any thread
    static void Deliver();        // the frame: makes the calls posted so far, in their order
};

// Slow work on plain values, done beside the game; its result comes as an answer. Work that throws is logged and gives
// none. It must not touch an Object: what it needs is copied in, what it found is handed to `done`.
struct Background {
    template <class Work>
    static void Run(Work work, Later<const std::invoke_result_t<Work>&> done) {
        // `done` moves along and is let go on the main thread only.
        Start([work = std::move(work), done = std::move(done)]() mutable -> Answers::Call {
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
    static void Start(std::function<Answers::Call()> work);
};
