#include "engine/base/log.h"
#include <cstdio>
#include <map>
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
