// A folder of its own for one test, removed with all that is in it.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

class TempFolder {
public:
    explicit TempFolder(const std::filesystem::path& in = std::filesystem::temp_directory_path()) {
        std::string name = (in / "test-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::runtime_error("can't make " + name);
        path = name;
    }
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;
    std::filesystem::path path;
};
