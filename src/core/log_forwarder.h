// Copies the log into a file, for who hunts a fault on a device: as long as one of these lives, which in the game
// itself none does. Each has a file of its own, named by its time; the one before it is kept.
#pragma once
#include <filesystem>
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
