#include "engine/base/log.h"
#include <cstdio>
#include <map>
#include <mutex>
#if __has_include(<backtrace.h>)  // Comes with GCC. Without it, Stack() returns "".
#include <backtrace.h>
#include <cxxabi.h>
#include <cstdlib>
#include <memory>
#endif

namespace {
std::recursive_mutex mutex;  // Recursive: a listener may log.
std::map<int, LogBook::Listener>& Listeners() {
    static std::map<int, LogBook::Listener> all;
    return all;
}
}  // namespace

void LogBook::Write(Level level, std::string_view text) {
    const std::lock_guard lock(mutex);
    if (level == Level::Error) {
        ++errors;
        last = text;
    }
    const char* mark = level == Level::Error ? "error: " : level == Level::Warning ? "warning: " : "";
    std::fprintf(stderr, "%s%.*s\n", mark, static_cast<int>(text.size()), text.data());
    const auto all = Listeners();  // A copy: a listener may call Leave().
    for (const auto& [number, listener] : all) listener(level, text);
}
int LogBook::Listen(Listener listener) {
    const std::lock_guard lock(mutex);
    static int number = 0;
    Listeners().emplace(++number, std::move(listener));
    return number;
}
void LogBook::Leave(int listener) {
    const std::lock_guard lock(mutex);
    Listeners().erase(listener);
}

#if __has_include(<backtrace.h>)
namespace {
constexpr int kCalls = 24;
struct Calls {
    std::string text;
    int count = 0;
};

// Callback of backtrace_full: adds one function of the call stack to the text. Skips functions of libraries and of
// engine/base. Returns non-zero to stop.
int Add(void* to, uintptr_t, const char* file, int line, const char* function) {
    auto& calls = *static_cast<Calls*>(to);
    const std::string_view place = file ? file : "";
    const auto ours = std::max(place.rfind("src/") + 1, place.rfind("tests/") + 1);  // 0: outside src and tests.
    if (!function || ours == 0 || place.find("/engine/base/") != place.npos) return 0;
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(function, nullptr, nullptr, nullptr),
                                                           &std::free);
    calls.text.append("    ").append(place.substr(ours - 1)) += ':' + std::to_string(line) + "  ";
    calls.text += name ? name.get() : function;
    calls.text += '\n';
    return ++calls.count == kCalls;
}
void Ignore(void*, const char*, int) {}
}  // namespace
std::string LogBook::Stack() {
    static auto* const sources = backtrace_create_state(nullptr, 1, Ignore, nullptr);
    Calls calls;
    backtrace_full(sources, 1, Add, Ignore, &calls);
    return calls.text;
}
#else
std::string LogBook::Stack() { return {}; }
#endif
