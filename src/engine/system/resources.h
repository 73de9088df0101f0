// What the game came with, read by name: "qv/settings.res", "sounds/merge.ogg". Nothing here is ever written.
// A name is a path below the resource folder and can't leave it. What is not there, or no good name, reads as none.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct Resources {
    static std::optional<std::string> Read(std::string_view name);            // its bytes
    static std::optional<std::filesystem::path> Find(std::string_view name);  // for what reads the file itself
    static bool HasFolder(std::string_view name);
    static const std::filesystem::path& Folder();
    static void SetFolder(std::filesystem::path folder);  // empty: the one beside the program

    // From now on the files of `folder` stand below `place`, instead of what the game came with; none ends that.
    static void Mount(const std::string& place, std::filesystem::path folder);
};
