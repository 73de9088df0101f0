// A folder of its own for one test, removed with all that is in it. In memory where that can be: a game that is played
// fast saves all the time, and waits until each save is safe.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

class TempFolder {
public:
    explicit TempFolder(const std::filesystem::path& in = Quick()) {
        std::string name = (in / "test-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::runtime_error("can't make " + name);
        path = name;
    }
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;
    std::filesystem::path path;

private:
    static std::filesystem::path Quick() {
        const std::filesystem::path memory = "/dev/shm";
        return std::filesystem::exists(memory) ? memory : std::filesystem::temp_directory_path();
    }
};
