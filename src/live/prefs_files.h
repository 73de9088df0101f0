// A small file system inside the preferences: stores texts by path, such as "Packages/Pending/7/market.data.json".
// Unlike plain preferences, the texts of a folder can be listed and removed together.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class PrefsFileSystem {
public:
    // `root`: prefix of all keys. Use only one instance for each root, as each keeps its own list of files.
    explicit PrefsFileSystem(std::string root);
    std::optional<std::string> ReadFile(std::string_view path) const;
    void WriteFile(std::string_view path, std::string_view content);
    void DeleteFile(std::string_view path);
    // Paths of all files in the folder and its subfolders, in the order in which they were created.
    std::vector<std::string> GetFiles(std::string_view folder) const;
    void RemoveDirectory(std::string_view folder);

private:
    std::string KeyOf(std::string_view path) const { return root_ + '/' + std::string(path); }
    void UpdateFileSystem() const;  // Saves the list of files.
    std::string root_;
    std::vector<std::string> files_;  // Keys in the preferences, with the root.
};
