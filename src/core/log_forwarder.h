// LogForwarder: writes the log to a file, for finding faults on a device. Only the developer tools create one. Each
// LogForwarder begins a new file, named by date and time; the previous file is kept, older ones are deleted.
#pragma once
#include <filesystem>
#include <mutex>
#include <string>
#include <vector>

class LogForwarder {
public:
    LogForwarder();
    LogForwarder(const LogForwarder&) = delete;
    ~LogForwarder();
    static std::vector<std::filesystem::path> GetLogFiles();  // Oldest first.

private:
    int listener_;
};

// Collects in memory all lines that are logged while the LogKeeper exists.
class LogKeeper {
public:
    LogKeeper();
    LogKeeper(const LogKeeper&) = delete;
    ~LogKeeper();
    std::string GetLog() const;

private:
    mutable std::mutex mutex_;  // Protects `log_`, since any thread may log.
    std::string log_;
    int listener_;
};
