// Where a whole profile is stored, as one BSON document.
#pragma once
#include <vector>
#include "engine/system/kept_file.h"

class IProfileDataMapper {
public:
    virtual ~IProfileDataMapper() = default;
    // As bytes, the one to be trusted most first. None: nothing is stored.
    virtual std::vector<KeptFile::Copy> Copies() const = 0;
    virtual Done Save(std::string_view bson) = 0;
    virtual std::string Name() const = 0;  // for messages
};

// The files of a save slot: the profile and a copy of it. Each is replaced whole or not at all, so whenever the game
// is killed, both can be read and the first is as new as the last save that came to its end.
class StorageBinaryFileDataMapper : public IProfileDataMapper {
public:
    explicit StorageBinaryFileDataMapper(std::string dataPath) : data_path_(std::move(dataPath)) {}
    std::vector<KeptFile::Copy> Copies() const override { return File().Copies(); }
    Done Save(std::string_view bson) override;
    std::string Name() const override { return data_path_; }

    bool IsDataExists() const { return File().Exists(); }
    void Delete() { File().Delete(); }
    // Another profile in place of this one. Until the copy was written and read back, the old one is left alone.
    Done Replace(std::string_view bson) { return File().Replace(bson); }
    Done KeepReplaced() const;  // copies what is there to ReplacedPath

    // Files that can't be read are kept under names of their own, for whoever can still help: moved away, to make room
    // for a new game, or copied.
    Done SetAside() { return File().SetAside(); }
    Done CopyAside() const { return File().CopyAside(); }
    void CopyAsideFirst() { copy_aside_first_ = true; }  // before the next save, which fails while there is no room
    Done KeepAside(std::string_view bytes) const { return File().KeepAside(bytes); }  // a copy that came from elsewhere
    bool HasSetAside() const { return File().HasSetAside(); }

    static std::filesystem::path RootDir() { return Files::DataFolder() / "Storage"; }
    std::filesystem::path Path() const { return File().Path(); }
    std::filesystem::path BackupPath() const { return File().BackupPath(); }
    std::filesystem::path ReplacedPath() const { return RootDir() / (data_path_ + "_replaced.bin"); }

private:
    KeptFile File() const { return {RootDir() / data_path_, ".bin"}; }
    std::string data_path_;
    bool copy_aside_first_ = false;
};

// A profile in memory that came from elsewhere or goes there.
class BsonStringDataMapper : public IProfileDataMapper {
public:
    explicit BsonStringDataMapper(std::string bson = {}) : bson_(std::move(bson)) {}
    const std::string& Data() const { return bson_; }
    std::vector<KeptFile::Copy> Copies() const override;
    Done Save(std::string_view bson) override;
    std::string Name() const override { return "a profile in memory"; }

private:
    std::string bson_;
};
