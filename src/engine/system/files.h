// Files the game writes: saves, settings, logs. They stand below DataFolder(), which outlives updates of the game.
// A write reaches the disk whole or not at all: a crash or a full disk leaves the old file as it was.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>

using Done = tl::expected<void, std::string>;  // nothing, or why it failed

struct Files {
    enum class Access { Everyone, Owner };  // Owner: nobody else may read it

    static std::optional<std::string> Read(const std::filesystem::path& path);  // all bytes; none when it can't be read
    static Done Write(const std::filesystem::path& path, std::string_view bytes, Access access = Access::Everyone);
    static Done Append(const std::filesystem::path& path, std::string_view bytes);  // for logs

    static const std::filesystem::path& DataFolder();         // where the platform wants it
    static void SetDataFolder(std::filesystem::path folder);  // empty: the platform's again

    // For this process, until it ends. False: another one has it.
    static bool Claim(const std::filesystem::path& folder);

    // `name` below `folder`; none for a name that would leave it, or is no plain relative path.
    static std::optional<std::filesystem::path> Below(const std::filesystem::path& folder, std::string_view name);
};
