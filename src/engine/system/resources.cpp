#include "engine/system/resources.h"
#include <SDL_filesystem.h>
#include "engine/system/files.h"

namespace fs = std::filesystem;

namespace {
fs::path folder;

fs::path BesideTheProgram() {
    const std::unique_ptr<char, void (*)(void*)> base(SDL_GetBasePath(), SDL_free);
    const fs::path program = base ? base.get() : "";
    const fs::path installed = program / "resources";
    if (std::error_code none; fs::is_directory(installed, none)) return installed;
    return (program / "../resources").lexically_normal();  // programs of the build stand one folder below it
}
}  // namespace

const fs::path& Resources::Folder() {
    if (folder.empty()) folder = BesideTheProgram();
    return folder;
}

void Resources::SetFolder(fs::path to) { folder = std::move(to); }

std::optional<fs::path> Resources::Find(std::string_view name) {
    const auto path = Files::Below(Folder(), name);
    std::error_code none;
    if (!path || !fs::is_regular_file(*path, none)) return {};
    return path;
}

std::optional<std::string> Resources::Read(std::string_view name) {
    const auto path = Find(name);
    return path ? Files::Read(*path) : std::nullopt;
}
