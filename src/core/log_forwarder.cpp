#include "core/log_forwarder.h"
#include <algorithm>
#include "engine/base/log.h"
#include "engine/system/files.h"
#include "engine/system/time.h"

static std::filesystem::path Folder() { return Files::DataFolder() / "GameLogs"; }

std::vector<std::filesystem::path> LogForwarder::GetLogFiles() {
    std::vector<std::filesystem::path> files;
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), none)) {
        const auto name = entry.path().filename().string();
        if (name.starts_with("Tolm_") && name.ends_with(".log")) files.push_back(entry.path());
    }
    std::ranges::sort(files);
    return files;
}

LogForwarder::LogForwarder() {
    std::error_code ignored;
    auto old = GetLogFiles();
    if (!old.empty()) old.pop_back();
    for (const auto& file : old) std::filesystem::remove(file, ignored);

    std::string time = DeviceClock::Now().Sortable();
    std::ranges::replace(time, ':', '-');
    std::ranges::replace(time, 'T', '_');
    const auto path = Folder() / ("Tolm_" + time + ".log");
    (void)Files::Append(path, "");
    listener_ = LogBook::Listen([path](LogBook::Level level, std::string_view text) {
        const bool plain = level == LogBook::Level::Info;
        std::string entry = plain ? "[Log] " : level == LogBook::Level::Warning ? "[Warning] " : "[Error] ";
        entry.append(text) += '\n';
        if (!plain) entry += LogBook::Stack() + '\n';
        (void)Files::Append(path, entry);
    });
}
LogForwarder::~LogForwarder() { LogBook::Leave(listener_); }

LogKeeper::LogKeeper() {
    listener_ = LogBook::Listen([this](LogBook::Level level, std::string_view text) {
        std::string entry = level == LogBook::Level::Error     ? "[Error] "
                            : level == LogBook::Level::Warning ? "[Warning] "
                                                               : "";
        entry.append(text) += '\n';
        if (level == LogBook::Level::Error) entry += LogBook::Stack() + '\n';
        const std::lock_guard lock(mutex_);
        log_ += entry;
    });
}
LogKeeper::~LogKeeper() { LogBook::Leave(listener_); }
std::string LogKeeper::GetLog() const {
    const std::lock_guard lock(mutex_);
    return log_;
}
