// Storage for a whole profile, as one BSON document.
#pragma once
#include <vector>
#include "engine/system/safe_file.h"

class IProfileDataMapper {
public:
    virtual ~IProfileDataMapper() = default;
    // All stored copies, the most reliable one first. Empty if nothing is stored.
    virtual std::vector<SafeFile::Copy> Copies() const = 0;
    virtual Done Save(std::string_view bson) = 0;
    virtual std::string Name() const = 0;  // For log messages.
};

// The files of a save slot: the profile and its backup. Each file is replaced completely or not at all. So if the game
// is killed at any moment, both are readable, and the first one contains the last save that was completed.
class StorageBinaryFileDataMapper : public IProfileDataMapper {
public:
    explicit StorageBinaryFileDataMapper(std::string dataPath) : data_path_(std::move(dataPath)) {}
    std::vector<SafeFile::Copy> Copies() const override { return File().Copies(); }
    Done Save(std::string_view bson) override;
    std::string Name() const override { return data_path_; }

    bool IsDataExists() const { return File().Exists(); }
    void Delete() { File().Delete(); }
    // Replaces the stored profile with another one. The old one stays until the new one has been written and read back.
    Done Replace(std::string_view bson) { return File().Replace(bson); }
    Done KeepReplaced() const;  // Copies the stored profile to ReplacedPath().

    // Keep unreadable files under new names, since they can perhaps be repaired later. SetAside() moves the files, to
    // make room for a new game; CopyAside() copies them.
    Done SetAside() { return File().SetAside(); }
    Done CopyAside() const { return File().CopyAside(); }
    // Calls CopyAside() before the next save. While that fails, for example because the disk is full, nothing is saved.
    void CopyAsideFirst() { copy_aside_first_ = true; }
    // Stores a damaged profile from elsewhere, such as the server, under a new name beside these files.
    Done KeepAside(std::string_view bytes) const { return File().KeepAside(bytes); }
    bool HasSetAside() const { return File().HasSetAside(); }

    static std::filesystem::path RootDir() { return Files::DataFolder() / "Storage"; }
    std::filesystem::path Path() const { return File().Path(); }
    std::filesystem::path BackupPath() const { return File().BackupPath(); }
    std::filesystem::path ReplacedPath() const { return RootDir() / (data_path_ + "_replaced.bin"); }

private:
    SafeFile File() const { return {RootDir() / data_path_, ".bin"}; }
    std::string data_path_;
    bool copy_aside_first_ = false;
};

// A profile in memory, for example one from the server.
class BsonStringDataMapper : public IProfileDataMapper {
public:
    explicit BsonStringDataMapper(std::string bson = {}) : bson_(std::move(bson)) {}
    const std::string& Data() const { return bson_; }
    std::vector<SafeFile::Copy> Copies() const override;
    Done Save(std::string_view bson) override;
    std::string Name() const override { return "a profile in memory"; }

private:
    std::string bson_;
};
