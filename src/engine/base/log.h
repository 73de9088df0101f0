// The log: lines with a level, from any thread. They go to the standard error stream and to whoever listens.
// Errors are counted, and a test that did not expect one fails.
#pragma once
#include <functional>
#include <string>
#include <string_view>

struct LogBook {
    enum class Level { Info, Warning, Error };
    using Listener = std::function<void(Level, std::string_view)>;  // called on the thread that logs

    static void Info(std::string_view text) { Write(Level::Info, text); }
    static void Warning(std::string_view text) { Write(Level::Warning, text); }
    static void Error(std::string_view text) { Write(Level::Error, text); }
    static void Write(Level level, std::string_view text);

    static int Listen(Listener listener);  // answers its number
    static void Leave(int listener);
    static std::string Stack();  // the game's own calls that led here, one a line, the nearest first

    static inline int errors = 0;    // since somebody set it to none
    static inline std::string last;  // the last error
};
