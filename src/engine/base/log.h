// The log: lines with a level, from any thread. They go to the standard error stream and to all listeners. A test fails
// if `errors` isn't 0 at its end.
#pragma once
#include <functional>
#include <string>
#include <string_view>

struct LogBook {
    enum class Level { Info, Warning, Error };
    using Listener = std::function<void(Level, std::string_view)>;  // Called on the thread that logs.

    static void Info(std::string_view text) { Write(Level::Info, text); }
    static void Warning(std::string_view text) { Write(Level::Warning, text); }
    static void Error(std::string_view text) { Write(Level::Error, text); }
    static void Write(Level level, std::string_view text);

    static int Listen(Listener listener);  // Returns an id for Leave().
    static void Leave(int listener);
    // The call stack, with only the game's own functions: one per line, innermost first. Empty without backtrace.h.
    static std::string Stack();

    static inline int errors = 0;    // Number of logged errors; tests reset it.
    static inline std::string last;  // Text of the last error.
};
