// A file that survives crashes, full disks and disk errors. It is stored twice, as the file itself and a backup; a
// small third file contains the checksum. Write() replaces one copy after the other, so that one is always complete.
//
// A copy is damaged if its size and time are those in the checksum file, but its content has another checksum. If size
// or time differ, or if there is no checksum file, the copy can't be checked: it is accepted, as Sum::Unknown.
#pragma once
#include <vector>
#include "engine/system/files.h"

class SafeFile {
public:
    enum class Sum { Right, Unknown, Wrong };
    struct Copy {
        std::string bytes;  // Empty if unreadable.
        Sum sum = Sum::Unknown;
    };

    // For example "Storage/user.profile" and ".bin": the backup is "Storage/user.profile_backup.bin".
    SafeFile(std::filesystem::path stem, std::string extension, Files::Access access = Files::Access::Everyone)
        : stem_(std::move(stem)), extension_(std::move(extension)), access_(access) {}

    std::vector<Copy> Copies() const;  // Reads the file and its backup. Damaged copies come last.
    // Returns an error only if the file itself can't be written. If only the backup can't be written, logs a warning.
    Done Write(std::string_view bytes) const;
    // Like Write(), but writes the backup first, and reads it again to check it. If this fails, the file itself still
    // has the old content.
    Done Replace(std::string_view bytes) const;
    void Delete() const;
    bool Exists() const;

    // Keep damaged files under new names, so that they can perhaps be repaired later: SetAside() renames the file and
    // its backup, CopyAside() copies them.
    Done SetAside() const;
    Done CopyAside() const;
    // Stores a damaged copy from elsewhere, such as the server, under a new name beside this file.
    Done KeepAside(std::string_view bytes) const;
    bool HasSetAside() const;

    std::filesystem::path Path() const { return stem_.string() + extension_; }
    std::filesystem::path BackupPath() const { return stem_.string() + "_backup" + extension_; }
    std::filesystem::path SumPath() const { return stem_.string() + ".sum"; }

private:
    void WriteSum(std::string_view bytes) const;
    std::filesystem::path stem_;
    std::string extension_;
    Files::Access access_;
};
