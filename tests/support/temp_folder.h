// A temporary folder for one test, deleted with all its content at the end of the scope. In memory if possible: a game
// that is played fast saves often, and waits each time until the files are safely stored.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

class TempFolder {
public:
    explicit TempFolder(const std::filesystem::path& in = Quick()) {
        std::string name = (in / "test-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::runtime_error("can't create the folder " + name);
        path = name;
    }
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;
    std::filesystem::path path;

private:
    static std::filesystem::path Quick() {
        // Set for programs that a test starts and kills: their folders must disappear with the test's own.
        if (const char* in = std::getenv("TEST_FOLDER")) return in;
        const std::filesystem::path memory = "/dev/shm";
        return std::filesystem::exists(memory) ? memory : std::filesystem::temp_directory_path();
    }
};
