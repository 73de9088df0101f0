#include "engine/system/files.h"
#include <SDL_filesystem.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include "engine/base/log.h"

namespace fs = std::filesystem;

namespace {
fs::path data_folder;

struct Descriptor {
    int fd;
    ~Descriptor() {
        if (fd >= 0) close(fd);
    }
};

tl::unexpected<std::string> Failed(const char* what, const fs::path& path) {
    return tl::make_unexpected(std::string(what) + " " + path.string() + ": " + std::strerror(errno));
}

bool WriteAll(int fd, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t n = write(fd, bytes.data(), bytes.size());
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        bytes.remove_prefix(static_cast<std::size_t>(n));
    }
    return true;
}

Done MakeFolderOf(const fs::path& path) {
    if (!path.has_parent_path()) return {};
    std::error_code error;
    fs::create_directories(path.parent_path(), error);
    if (error)
        return tl::make_unexpected("can't create the folder " + path.parent_path().string() + ": " + error.message());
    return {};
}

// The folder is named after the program, so that the game, its tests and its tools don't share one.
fs::path PlatformFolder() {
    // An empty XDG_DATA_HOME means the default, a folder in HOME. But SDL would use the root of the disk.
    const char *home = std::getenv("HOME"), *data = std::getenv("XDG_DATA_HOME");
    const bool wants_default = data && !*data;
    if (wants_default && home) SDL_setenv("XDG_DATA_HOME", (fs::path(home) / ".local/share").c_str(), 1);
    std::error_code none;
    const std::string program = fs::read_symlink("/proc/self/exe", none).filename().string();
    const std::unique_ptr<char, void (*)(void*)> path(
        wants_default && !home ? nullptr : SDL_GetPrefPath("", program.c_str()), SDL_free);
    if (path) return fs::path(path.get()).parent_path();  // Removes the slash at the end.
    const fs::path here = fs::current_path();
    LogBook::Warning("Can't write to the home folder. The game saves to " + here.string());
    return here;
}
}  // namespace

std::optional<std::string> Files::Read(const fs::path& path) {
    const Descriptor file{open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    struct stat about{};
    if (file.fd < 0 || fstat(file.fd, &about) != 0 || !S_ISREG(about.st_mode)) return {};
    // One byte more than the file has, so that read() reports the end of the file before `bytes` must grow.
    std::string bytes(static_cast<std::size_t>(about.st_size) + 1, '\0');
    std::size_t have = 0;
    for (;;) {
        const ssize_t n = read(file.fd, bytes.data() + have, bytes.size() - have);
        if (n < 0 && errno == EINTR) continue;
        if (n < 0) return {};
        if (n == 0) break;
        have += static_cast<std::size_t>(n);
        // If the file is larger than reported, as files in /proc and /sys are, makes room for the rest.
        if (have == bytes.size()) bytes.resize(have * 2 + 4096);
    }
    bytes.resize(have);
    return bytes;
}

Done Files::Write(const fs::path& path, std::string_view bytes, Access access) {
    if (auto made = MakeFolderOf(path); !made) return made;
    const fs::path beside = path.string() + ".new";
    const mode_t mode = access == Access::Owner ? 0600 : 0644;
    unlink(beside.c_str());  // A crash may have left this file, perhaps with other access rights.
    {
        const Descriptor file{open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode)};
        if (file.fd < 0) return Failed("can't write", beside);
        if (!WriteAll(file.fd, bytes) || fsync(file.fd) != 0) {
            auto failed = Failed("can't write", beside);
            unlink(beside.c_str());
            return failed;
        }
    }
    if (rename(beside.c_str(), path.c_str()) != 0) {
        auto failed = Failed("can't replace", path);
        unlink(beside.c_str());
        return failed;
    }
    // Without fsync() for the folder, the disk may still have the old file after a power failure.
    const Descriptor folder{open(path.has_parent_path() ? path.parent_path().c_str() : ".", O_RDONLY | O_CLOEXEC)};
    if (folder.fd >= 0) fsync(folder.fd);
    return {};
}

Done Files::Append(const fs::path& path, std::string_view bytes) {
    if (auto made = MakeFolderOf(path); !made) return made;
    const Descriptor file{open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644)};
    if (file.fd < 0 || !WriteAll(file.fd, bytes)) return Failed("can't write", path);
    return {};
}

const fs::path& Files::DataFolder() {
    if (data_folder.empty()) data_folder = PlatformFolder();
    return data_folder;
}

void Files::SetDataFolder(fs::path folder) { data_folder = std::move(folder); }

bool Files::Claim(const fs::path& folder) {
    const fs::path lock = folder / "in-use";
    if (!MakeFolderOf(lock)) return true;  // If the folder can't be created, no other process uses it.
    // Never closed: the lock lasts until the process ends.
    const int file = open(lock.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    return file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

std::optional<fs::path> Files::Below(const fs::path& folder, std::string_view name) {
    if (name.empty() || name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return {};
    const fs::path path(name);
    if (path.has_root_path()) return {};
    for (const auto& part : path)
        if (part == "..") return {};
    return folder / path;
}
