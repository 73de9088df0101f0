#include "engine/system/resources.h"
#include <SDL_filesystem.h>
#include <map>
#include "engine/system/files.h"

namespace fs = std::filesystem;

namespace {
fs::path folder;
std::map<std::string, fs::path> mounted;

// Finds the resource folder: next to the program, or one or two folders above for programs in the build folder. CLion
// builds beside that folder, where ../resources would be the templates of the sources.
fs::path NearTheProgram() {
    const std::unique_ptr<char, void (*)(void*)> base(SDL_GetBasePath(), SDL_free);
    const fs::path program = base ? base.get() : "";
    for (const auto* near : {"resources", "../build/resources", "../resources", "../../resources"})
        if (std::error_code none; fs::is_directory(program / near, none)) return (program / near).lexically_normal();
    return program / "resources";
}

std::optional<fs::path> PathOf(std::string_view name) {
    for (const auto& [place, at] : mounted) {
        if (name == place) return at;
        if (name.starts_with(place + '/')) return Files::Below(at, name.substr(place.size() + 1));
    }
    return Files::Below(Resources::Folder(), name);
}
}  // namespace

const fs::path& Resources::Folder() {
    if (folder.empty()) folder = NearTheProgram();
    return folder;
}

void Resources::SetFolder(fs::path to) { folder = std::move(to); }

std::optional<fs::path> Resources::Find(std::string_view name) {
    const auto path = PathOf(name);
    std::error_code none;
    if (!path || !fs::is_regular_file(*path, none)) return {};
    return path;
}

std::optional<std::string> Resources::Read(std::string_view name) {
    const auto path = Find(name);
    return path ? Files::Read(*path) : std::nullopt;
}

bool Resources::HasFolder(std::string_view name) {
    const auto path = PathOf(name);
    std::error_code none;
    return path && fs::is_directory(*path, none);
}

void Resources::Mount(const std::string& place, fs::path to) {
    if (to.empty()) mounted.erase(place);
    else mounted[place] = std::move(to);
}
