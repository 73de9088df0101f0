// A file that must outlive crashes, full disks and wrong bits. It is kept as two copies, each replaced whole or not at
// all, and a small file beside them notes their checksum. A copy that is as it was noted, but for its sum, is damaged.
// One that somebody else wrote since, or that nobody noted, is taken as it is.
#pragma once
#include <vector>
#include "engine/system/files.h"

class KeptFile {
public:
    enum class Sum { Right, Unknown, Wrong };
    struct Copy {
        std::string bytes;  // none: it can't be read
        Sum sum = Sum::Unknown;
    };

    // "Storage/user.profile" and ".bin": the copy is "Storage/user.profile_backup.bin".
    KeptFile(std::filesystem::path stem, std::string extension, Files::Access access = Files::Access::Everyone)
        : stem_(std::move(stem)), extension_(std::move(extension)), access_(access) {}

    std::vector<Copy> Copies() const;  // the one to be trusted most first
    Done Write(std::string_view bytes) const;
    Done Replace(std::string_view bytes) const;  // until the copy was written and read back, the old one is left alone
    void Delete() const;
    bool Exists() const;

    // Damaged ones are kept under names of their own, for whoever can still help: moved away, to make room, or copied.
    Done SetAside() const;
    Done CopyAside() const;
    Done KeepAside(std::string_view bytes) const;  // a damaged copy that came from elsewhere
    bool HasSetAside() const;

    std::filesystem::path Path() const { return stem_.string() + extension_; }
    std::filesystem::path BackupPath() const { return stem_.string() + "_backup" + extension_; }
    std::filesystem::path SumPath() const { return stem_.string() + ".sum"; }

private:
    void Note(std::string_view bytes) const;
    std::filesystem::path stem_;
    std::string extension_;
    Files::Access access_;
};
