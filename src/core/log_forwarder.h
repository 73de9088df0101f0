// Copies the log into a file, for who hunts a fault on a device: as long as one of these lives, which in the game
// itself none does. Each has a file of its own, named by its time; the one before it is kept.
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
    static std::vector<std::filesystem::path> GetLogFiles();  // the oldest first

private:
    int listener_;
};

// Keeps the log in memory, from its own beginning on, for who wants to show it or send it on.
class LogKeeper {
public:
    LogKeeper();
    LogKeeper(const LogKeeper&) = delete;
    ~LogKeeper();
    std::string GetLog() const;

private:
    mutable std::mutex mutex_;  // any thread may log
    std::string log_;
    int listener_;
};
