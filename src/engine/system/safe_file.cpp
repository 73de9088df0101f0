#include "engine/system/safe_file.h"
#include <fmt/format.h>
#include <algorithm>
#include "engine/base/log.h"
#include "engine/system/codecs.h"
#include "engine/system/plain_text.h"
#include "engine/system/time.h"

namespace {
namespace fs = std::filesystem;
constexpr std::string_view kBroken = ".broken-";

bool IsThere(const fs::path& path) {
    std::error_code none;
    return fs::exists(path, none);
}
std::string TimeOfChange(const fs::path& path) {  // "0" if there is no such file.
    std::error_code error;
    const auto time = fs::last_write_time(path, error);
    return std::to_string(error ? 0 : static_cast<std::int64_t>(time.time_since_epoch().count()));
}
fs::path Aside(const fs::path& path) {  // An unused name, such as "user.profile.broken-1714571110.bin".
    fs::path aside;
    auto time = DeviceClock::Unix();
    do
        aside = fs::path(path).replace_extension().string() + fmt::format("{}{}", kBroken, time++) +
                path.extension().string();
    while (IsThere(aside));
    return aside;
}
}  // namespace

// Writes the checksum file: "<MD5 of the rest> <size> <time of the file> <time of its backup> <MD5 of the content>".
// The first MD5 protects this file itself: if a disk error changes it, the copies must not count as damaged.
void SafeFile::WriteSum(std::string_view bytes) const {
    const auto rest =
        fmt::format("{} {} {} {}", bytes.size(), TimeOfChange(Path()), TimeOfChange(BackupPath()), Codecs::Md5(bytes));
    if (const auto noted = Files::Write(SumPath(), Codecs::Md5(rest) + ' ' + rest); !noted)
        LogBook::Warning("The checksum wasn't saved: " + noted.error());
}

std::vector<SafeFile::Copy> SafeFile::Copies() const {
    const std::string note = Files::Read(SumPath()).value_or("");
    const auto space = std::min(note.find(' '), note.size() - 1);
    const bool is_whole = !note.empty() && Codecs::Md5(note.substr(space + 1)) == note.substr(0, space);
    const auto noted = Split(note, ' ');
    std::vector<Copy> copies;
    for (const auto& [path, time] : {std::pair<fs::path, std::size_t>(Path(), 2), {BackupPath(), 3}}) {
        if (!IsThere(path)) continue;
        auto& copy = copies.emplace_back(Files::Read(path).value_or(""));
        if (is_whole && noted.size() == 5 && noted[1] == std::to_string(copy.bytes.size()) &&
            noted[time] == TimeOfChange(path))
            copy.sum = noted[4] == Codecs::Md5(copy.bytes) ? Sum::Right : Sum::Wrong;
        if (copy.sum == Sum::Wrong) LogBook::Warning(path.string() + " is damaged");
    }
    std::ranges::stable_partition(copies, [](auto& copy) { return copy.sum != Sum::Wrong; });
    return copies;
}

// Deletes the checksum file first: if the game is killed while writing, the old checksum must not be left beside new
// content.
Done SafeFile::Write(std::string_view bytes) const {
    std::error_code none;
    fs::remove(SumPath(), none);
    if (auto written = Files::Write(Path(), bytes, access_); !written) return written;
    if (const auto copied = Files::Write(BackupPath(), bytes, access_); !copied) {
        LogBook::Warning("The backup wasn't saved: " + copied.error());
        return {};
    }
    WriteSum(bytes);
    return {};
}
Done SafeFile::Replace(std::string_view bytes) const {
    std::error_code none;
    fs::remove(SumPath(), none);
    if (auto copied = Files::Write(BackupPath(), bytes, access_); !copied) return copied;
    if (Files::Read(BackupPath()) != bytes) return tl::unexpected("can't read back " + BackupPath().string());
    if (auto written = Files::Write(Path(), bytes, access_); !written) return written;
    WriteSum(bytes);
    return {};
}

bool SafeFile::Exists() const { return IsThere(Path()) || IsThere(BackupPath()); }
void SafeFile::Delete() const {
    std::error_code none;
    for (const auto& path : {Path(), BackupPath(), SumPath()}) fs::remove(path, none);
}

Done SafeFile::SetAside() const {
    for (const auto& path : {Path(), BackupPath()}) {
        if (!IsThere(path)) continue;
        std::error_code error;
        fs::rename(path, Aside(path), error);
        if (error) return tl::unexpected("can't rename " + path.string() + ": " + error.message());
    }
    return {};
}
Done SafeFile::CopyAside() const {
    std::vector<fs::path> copies;
    Done done;
    for (const auto& path : {Path(), BackupPath()}) {
        if (!done || !IsThere(path)) continue;
        const auto bytes = Files::Read(path);
        done = bytes ? Files::Write(copies.emplace_back(Aside(path)), *bytes, access_)
                     : Done(tl::unexpected("can't read " + path.string()));
    }
    std::error_code none;
    // If a file can't be copied, removes the copies made so far. Otherwise, every retry would fill the disk further.
    if (!done)
        for (const auto& copy : copies) fs::remove(copy, none);
    return done;
}
Done SafeFile::KeepAside(std::string_view bytes) const { return Files::Write(Aside(Path()), bytes, access_); }
bool SafeFile::HasSetAside() const {
    std::error_code none;
    for (const auto& file : fs::directory_iterator(stem_.parent_path(), none)) {
        const std::string name = file.path().filename().string();
        for (const char* copy : {"", "_backup"})
            if (name.starts_with(stem_.filename().string() + copy + std::string(kBroken))) return true;
    }
    return false;
}
