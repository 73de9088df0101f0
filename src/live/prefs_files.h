// Texts kept among the preferences as if they were files below a folder: with a list of them all, so that a whole
// folder can be listed and removed. A path is "Packages/Pending/7/market.data.json".
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class PrefsFileSystem {
public:
    explicit PrefsFileSystem(std::string root);  // the first part of all keys; two with the same one don't mix
    std::optional<std::string> ReadFile(std::string_view path) const;
    void WriteFile(std::string_view path, std::string_view content);
    void DeleteFile(std::string_view path);
    std::vector<std::string> GetFiles(std::string_view folder) const;  // however deep, in the order written
    void RemoveDirectory(std::string_view folder);

private:
    std::string KeyOf(std::string_view path) const { return root_ + '/' + std::string(path); }
    void UpdateFileSystem() const;
    std::string root_;
    std::vector<std::string> files_;  // keys
};
