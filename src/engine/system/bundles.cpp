#include "engine/system/bundles.h"
#include <algorithm>
#include "engine/system/main_thread.h"
#include "engine/system/resources.h"
#include "engine/system/zip.h"

namespace fs = std::filesystem;

namespace {
fs::path Root() { return Files::DataFolder() / "bundles"; }
std::string Place(const std::string& name) { return "bundles/" + name; }

bool IsPlain(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == '-';
    });
}

// Unpacks into a temporary folder and renames it at the end, so that `folder` is always complete.
Done Unpack(const fs::path& folder, std::string_view archive) {
    const auto entries = Zip::Unpack(archive);
    if (!entries) return tl::make_unexpected(entries.error());
    const fs::path beside = folder.string() + ".new";
    std::error_code error;
    fs::remove_all(beside, error);
    Done done;
    for (const auto& entry : *entries)
        if (done) done = Files::Write(beside / entry.name, entry.bytes);
    if (done) {
        fs::remove_all(folder, error);
        fs::rename(beside, folder, error);
        if (error) done = tl::make_unexpected("can't store " + folder.string() + ": " + error.message());
    }
    if (!done) fs::remove_all(beside, error);
    return done;
}
}  // namespace

bool Bundles::Has(std::string_view name, std::string_view version) {
    std::error_code none;
    return IsPlain(name) && IsPlain(version) && fs::is_directory(Root() / name / version, none);
}

void Bundles::Keep(const std::string& name, const std::string& version, std::string archive, Later<const Done&> done) {
    Background::Run(
        [=, folder = Root() / name / version, archive = std::move(archive)]() -> Done {
            if (!IsPlain(name) || !IsPlain(version))
                return tl::make_unexpected("invalid name or version of a bundle: " + name);
            Done kept = Unpack(folder, archive);
            return kept ? kept : tl::make_unexpected("bundle " + name + ": " + kept.error());
        },
        std::move(done));
}

void Bundles::Drop(std::string_view name, std::string_view but) {
    std::error_code none;
    if (!IsPlain(name)) return;
    for (const auto& version : fs::directory_iterator(Root() / name, none))
        if (version.path().filename() != but) fs::remove_all(version.path(), none);
}
void Bundles::DropAll() {
    std::error_code none;
    fs::remove_all(Root(), none);
}

std::uint64_t Bundles::FreeSpace() {
    std::error_code none;
    fs::create_directories(Files::DataFolder(), none);
    const auto space = fs::space(Files::DataFolder(), none);
    return none ? 0 : space.available;
}

bool Bundles::Open(const std::string& name, std::string_view version) {
    if (!Has(name, version)) return false;
    Resources::Mount(Place(name), Root() / name / version);
    return true;
}
void Bundles::Close(const std::string& name) { Resources::Mount(Place(name), {}); }
bool Bundles::IsOpen(const std::string& name) { return Resources::HasFolder(Place(name)); }
