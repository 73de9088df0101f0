#include "live/prefs_files.h"
#include <algorithm>
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"

namespace {
constexpr std::string_view kFiles = ".filesystem";
}

PrefsFileSystem::PrefsFileSystem(std::string root) : root_(std::move(root)) {
    const std::string list = Preferences::Text(KeyOf(kFiles), "");
    for (const auto key : Split(list, '\n', Empty::Drop)) files_.emplace_back(key);
}
void PrefsFileSystem::UpdateFileSystem() const {
    std::string list;
    for (auto& key : files_) list += (list.empty() ? "" : "\n") + key;
    Preferences::Set(KeyOf(kFiles), list);
}

std::optional<std::string> PrefsFileSystem::ReadFile(std::string_view path) const {
    return Preferences::Text(KeyOf(path));
}
void PrefsFileSystem::WriteFile(std::string_view path, std::string_view content) {
    const std::string key = KeyOf(path);
    Preferences::Set(key, content);
    if (Holds(files_, key)) return;
    files_.push_back(key);
    UpdateFileSystem();
}
void PrefsFileSystem::DeleteFile(std::string_view path) {
    const std::string key = KeyOf(path);
    Preferences::Delete(key);
    if (std::erase(files_, key) > 0) UpdateFileSystem();
}

std::vector<std::string> PrefsFileSystem::GetFiles(std::string_view folder) const {
    std::vector<std::string> paths;
    for (auto& key : files_)
        if (key.starts_with(KeyOf(folder) + '/')) paths.push_back(key.substr(root_.size() + 1));
    return paths;
}
void PrefsFileSystem::RemoveDirectory(std::string_view folder) {
    for (auto& path : GetFiles(folder)) DeleteFile(path);
}
