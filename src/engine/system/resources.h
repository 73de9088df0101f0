// Resources: read-only files that are installed with the game. Names are paths in the resource folder, such as
// "sounds/merge.ogg". Read() and Find() return null if there is no such file, or if the name would lead out of the
// folder.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct Resources {
    static std::optional<std::string> Read(std::string_view name);
    static std::optional<std::filesystem::path> Find(std::string_view name);  // For code that opens the file itself.
    static bool HasFolder(std::string_view name);
    static const std::filesystem::path& Folder();
    static void SetFolder(std::filesystem::path folder);  // Empty: back to the folder next to the program.

    // From now on, names that begin with `place` are read from `folder`, not from the game's own resources. Empty
    // `folder`: from the game's own resources again.
    static void Mount(const std::string& place, std::filesystem::path folder);
};
