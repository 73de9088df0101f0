#include "profile/profile_archive.h"
#include "engine/system/zip.h"

namespace {
constexpr std::size_t kMaxBytes = 64 << 20;
}  // namespace

std::string ProfileZipHelper::Archive(const Data& profile) {
    return Zip::Pack({{profile.isBinary ? "data.bin" : "data.json", profile.bytes}});
}
tl::expected<ProfileZipHelper::Data, std::string> ProfileZipHelper::ExtractZipFileAsRawData(std::string_view archive) {
    auto files = Zip::Unpack(archive, kMaxBytes);
    if (!files) return tl::unexpected(files.error());
    if (files->empty()) return tl::unexpected(std::string("the archive holds no file"));
    auto& last = files->back();
    return Data{std::move(last.bytes), last.name.ends_with(".bin")};
}
