#include "engine/base/log.h"
#include <execinfo.h>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <memory>
#include <mutex>

namespace {
std::recursive_mutex mutex;  // a listener may log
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
    const auto all = Listeners();  // one may leave meanwhile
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
std::string LogBook::Stack() {
    void* calls[64];
    const int count = backtrace(calls, 64);
    const std::unique_ptr<char*, decltype(&std::free)> lines(backtrace_symbols(calls, count), &std::free);
    std::string text;
    for (int i = 1; lines && i < count; ++i) text += std::string(lines.get()[i]) + '\n';
    return text;
}
