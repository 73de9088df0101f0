#include "profile/profile_data_mapper.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/system/bson.h"
#include "engine/system/time.h"

namespace {
namespace fs = std::filesystem;

bool Exists(const fs::path& path) {
    std::error_code none;
    return fs::exists(path, none);
}
constexpr std::string_view kBroken = ".broken-";

fs::path Aside(const fs::path& path) {  // a name that nobody has
    fs::path aside;
    auto time = DeviceClock::Unix();
    do aside = fs::path(path).replace_extension().string() + std::string(kBroken) + std::to_string(time++) + ".bin";
    while (Exists(aside));
    return aside;
}
}  // namespace

bool StorageBinaryFileDataMapper::IsDataExists() const { return Exists(Path()) || Exists(BackupPath()); }

std::vector<std::string> StorageBinaryFileDataMapper::Copies() const {
    std::vector<std::string> copies;
    for (const auto& path : {Path(), BackupPath()})
        if (Exists(path)) copies.push_back(Files::Read(path).value_or(""));
    return copies;
}

Done StorageBinaryFileDataMapper::Save(std::string_view bson) {
    if (auto saved = Files::Write(Path(), bson); !saved) return saved;
    if (auto copied = Files::Write(BackupPath(), bson); !copied) LogBook::Warning("No backup: " + copied.error());
    return {};
}

Done StorageBinaryFileDataMapper::Replace(std::string_view bson) {
    if (auto copied = Files::Write(BackupPath(), bson); !copied) return copied;
    if (Files::Read(BackupPath()) != bson) return tl::unexpected("can't read back " + BackupPath().string());
    return Files::Write(Path(), bson);
}
Done StorageBinaryFileDataMapper::KeepReplaced() const {
    for (const auto& copy : Copies())
        if (Bson::Read(copy)) return Files::Write(ReplacedPath(), copy);
    return CopyAside();
}

void StorageBinaryFileDataMapper::Delete() {
    std::error_code none;
    fs::remove(Path(), none);
    fs::remove(BackupPath(), none);
}

Done StorageBinaryFileDataMapper::SetAside() {
    for (const auto& path : {Path(), BackupPath()}) {
        if (!Exists(path)) continue;
        std::error_code error;
        fs::rename(path, Aside(path), error);
        if (error) return tl::unexpected("can't rename " + path.string() + ": " + error.message());
    }
    return {};
}
Done StorageBinaryFileDataMapper::CopyAside() const {
    for (const auto& path : {Path(), BackupPath()}) {
        if (!Exists(path)) continue;
        const auto bytes = Files::Read(path);
        if (!bytes) return tl::unexpected("can't read " + path.string());
        if (auto copied = Files::Write(Aside(path), *bytes); !copied) return copied;
    }
    return {};
}
Done StorageBinaryFileDataMapper::KeepAside(std::string_view bytes) const { return Files::Write(Aside(Path()), bytes); }
bool StorageBinaryFileDataMapper::HasSetAside() const {
    std::error_code none;
    for (const auto& file : fs::directory_iterator(RootDir(), none)) {
        const std::string name = file.path().filename().string();
        for (const auto& of : {data_path_, data_path_ + "_backup"})
            if (name.starts_with(of + std::string(kBroken))) return true;
    }
    return false;
}

std::vector<std::string> BsonStringDataMapper::Copies() const {
    return bson_.empty() ? std::vector<std::string>() : std::vector{bson_};
}
Done BsonStringDataMapper::Save(std::string_view bson) {
    bson_ = bson;
    return {};
}
