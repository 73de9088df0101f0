// Reads and writes files. Saves, settings and logs are in DataFolder(), which stays when the game is updated. Write()
// replaces a file completely or not at all: after a crash or on a full disk, the old file is unchanged.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>

using Done = tl::expected<void, std::string>;  // Success or an error message.

struct Files {
    enum class Access { Everyone, Owner };  // `Owner`: other users can't read the file.

    static std::optional<std::string> Read(const std::filesystem::path& path);  // Null if the file can't be read.
    static Done Write(const std::filesystem::path& path, std::string_view bytes, Access access = Access::Everyone);
    // For logs. After a crash, the file may contain only a part of `bytes`.
    static Done Append(const std::filesystem::path& path, std::string_view bytes);

    static const std::filesystem::path& DataFolder();         // Default: the platform's folder for application data.
    static void SetDataFolder(std::filesystem::path folder);  // Empty: back to the default.

    // Locks the folder until this process ends. Returns false if another process has locked the folder: the game is
    // running twice.
    static bool Claim(const std::filesystem::path& folder);

    // Returns the path of `name` in `folder`. Null if `name` is empty, absolute or contains "..", a backslash or
    // U+0000: names from outside must not lead out of the folder.
    static std::optional<std::filesystem::path> Below(const std::filesystem::path& folder, std::string_view name);
};
