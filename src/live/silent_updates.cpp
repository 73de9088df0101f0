#include "live/silent_updates.h"
#include <fmt/format.h>
#include <algorithm>
#include "core/data_mapper.h"
#include "core/settings.h"
#include "economy/ads.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/scene/tween.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/main_thread.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"
#include "engine/system/zip.h"
#include "fields/travel.h"
#include "live/start_steps.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

namespace {
constexpr std::string_view kList = "SilentUpdates/info", kTrial = "SilentUpdates/trial";
// Maximum size of all tables, in bytes. Far below the limit for preferences, as texts grow when they are written there.
constexpr std::size_t kMost = Preferences::kMost / 8;
constexpr double kTimeout = 30;

std::string PendingFolder(int id) { return "Packages/Pending/" + std::to_string(id); }
std::string InstalledPath(std::string_view table) { return "Packages/Installed/configs/" + std::string(table); }
// "market.data.json" holds the table "market.data".
std::string TableOf(const std::string& file) { return std::filesystem::path(file).stem().string(); }
bool Brings(const SilentUpdatePackage& package, const std::string& table) {
    return std::ranges::any_of(package.Items, [&](auto& item) { return TableOf(item.FileName) == table; });
}

bool FitsThisGame(const SilentUpdatePackage& package) {
    const auto number = &QvProjectVersionSettings::VersionToLong;
    const auto current = number(QvVersion::Get().ProductionVersion());
    return number(package.VersionFrom) <= current && current <= number(package.VersionTo);
}

// Returns the tables from the archive. Null if its checksum is wrong, or if it can't be unpacked.
std::optional<std::vector<SilentUpdateItem>> Unpack(const std::string& archive, const std::string& md5) {
    if (!EqualIgnoringCase(Codecs::Md5(archive), md5)) return {};
    const auto entries = Zip::Unpack(archive, kMost);
    if (!entries) return {};
    std::vector<SilentUpdateItem> items;
    for (auto& [name, bytes] : *entries) {
        if (std::ranges::any_of(name, [](unsigned char c) { return c < ' ' || c == 127; })) continue;
        constexpr std::string_view mark = "\xEF\xBB\xBF";  // Byte order mark, written by some editors.
        items.push_back({name, bytes.substr(bytes.starts_with(mark) ? mark.size() : 0)});
    }
    return items;
}

std::unique_ptr<IDataMapper> Updated(const std::string& path) {
    const auto updates = SilentUpdateService::Current();
    const auto table = updates ? updates->InstalledTable(path) : std::nullopt;
    return table ? std::make_unique<JsonStringDataMapper>(*table) : nullptr;
}
}  // namespace

void SilentUpdateManager::Init(Later<bool> on_init_complete) {
    HybridConfigDataMapper::Updated = &Updated;
    on_init_complete_ = std::move(on_init_complete);
    if (const auto list = files_.ReadFile(kList))
        if (const auto done = ParseRecord(*list, packages_); !done)
            LogBook::Warning("The list of update packages can't be read: " + done.error());
    if (const auto trial = files_.ReadFile(kTrial))
        if (const auto done = ParseRecord(*trial, trial_); !done)
            LogBook::Warning("The record of failed starts can't be read: " + done.error());
    RefuseBad();
    const auto known = packages_;
    for (auto& package : known)
        if (!FitsThisGame(package)) RemovePackage(package.Id);
    RemoveForgotten();
    ApplyPendingPackages();
    const auto& loader = ServerSideConfigService::Current()->SilentUpdate;
    loader->OnDataReceived.Connect(this, &SilentUpdateManager::Check);
    loader->OnDataRequestFailed.Connect(this, [this] { on_init_complete_.Once(false); });
    Check();
}

// Removes files that belong to no pending package. ApplyPendingPackages() would find them after each long pause, and
// the board would be reloaded for nothing.
void SilentUpdateManager::RemoveForgotten() {
    for (auto& path : files_.GetFiles("Packages/Pending")) {
        const auto waits = [&](auto& p) { return !p.Installed && path.starts_with(PendingFolder(p.Id) + '/'); };
        if (std::ranges::none_of(packages_, waits)) files_.DeleteFile(path);
    }
}

void SilentUpdateManager::Check() {
    const auto configs = ServerSideConfigService::Current();
    const auto* listed = configs ? configs->SilentUpdate->Data() : nullptr;
    if (batch_ || !listed) return;
    auto batch = New<Batch>();
    for (auto& package : *listed) {
        const auto* known = Find(package.Id);
        if (FitsThisGame(package) && !(known && known->Installed) &&
            !Holds(trial_.Refused, Mark{package.Id, package.Crc}))
            batch->AddTask([this, package](const auto& report) { DownloadZip(package, report); });
    }
    if (batch->TasksCount() == 0) return on_init_complete_.Once(true);
    batch_ = batch;
    batch_->Execute({this, &SilentUpdateManager::OnZipsDownloaded});
}

void SilentUpdateManager::DownloadZip(SilentUpdatePackage package, const Batch::Report& report) {
    const auto received = [this, package, report](const HttpResponse& answer) {
        if (!answer.Good()) return report(false, package);
        const auto unpacked = [package, report](const auto& items) {
            auto whole = package;
            if (items) whole.Items = *items;
            report(items.has_value(), std::move(whole));
        };
        Background::Run([archive = answer.body, md5 = package.Crc] { return Unpack(archive, md5); }, {this, unpacked});
    };
    Http::Get(package.Url, {this, received}, kTimeout);
}

// Keeps all packages or none: tables of different packages may need each other.
void SilentUpdateManager::OnZipsDownloaded(bool ok, const SilentUpdatePackages& successful,
                                           const SilentUpdatePackages& failed) {
    for (auto& package : failed)
        LogBook::Warning(fmt::format("Update package {} can't be downloaded, or is damaged", package.Id));
    std::size_t size = 0;
    for (auto& path : files_.GetFiles("Packages")) size += files_.ReadFile(path).value_or("").size();
    for (auto& package : successful)
        for (auto& item : package.Items) size += item.Content.size();
    if (size > kMost) LogBook::Warning(fmt::format("The update packages are too large: {} bytes", size));
    else if (ok) {
        for (auto& package : successful) RegisterPendingPackage(package);
        std::ranges::sort(packages_, {}, &SilentUpdatePackage::Id);
        Save();
    }
    on_init_complete_.Once(true);
}

void SilentUpdateManager::RegisterPendingPackage(const SilentUpdatePackage& package) {
    const std::string folder = PendingFolder(package.Id);
    files_.RemoveDirectory(folder);
    if (auto* known = Find(package.Id); !known) packages_.push_back(package);
    else if (known->Installed) return;  // The package was installed during the download.
    else *known = package;
    for (auto& item : package.Items) files_.WriteFile(folder + '/' + item.FileName, item.Content);
}

bool SilentUpdateManager::ApplyPendingPackages() {
    if (files_.GetFiles("Packages/Pending").empty()) return false;
    for (auto& package : packages_)
        if (!package.Installed) InstallPackage(package);
    Save();
    return true;
}
void SilentUpdateManager::InstallPackage(SilentUpdatePackage& package) {
    const std::string folder = PendingFolder(package.Id);
    for (auto& path : files_.GetFiles(folder)) {
        const std::string table = TableOf(path);
        const bool newer = std::ranges::any_of(
            packages_, [&](auto& other) { return other.Installed && other.Id > package.Id && Brings(other, table); });
        if (!newer) files_.WriteFile(InstalledPath(table), files_.ReadFile(path).value_or(""));
    }
    files_.RemoveDirectory(folder);
    package.Installed = true;
}

void SilentUpdateManager::RemovePackage(int id) {
    const auto* found = Find(id);
    if (!found) return;
    const SilentUpdatePackage package = *found;
    std::erase_if(packages_, [&](auto& p) { return p.Id == id; });
    files_.RemoveDirectory(PendingFolder(id));
    if (!package.Installed) return Save();
    // Older packages that have a table in common with the removed package. Remove them, too: they are then downloaded
    // again, and install their own version of the table.
    std::vector<int> covered;
    for (auto& item : package.Items) {
        const std::string table = TableOf(item.FileName);
        const auto brings = [&](auto& other) { return other.Installed && Brings(other, table); };
        if (std::ranges::any_of(packages_, [&](auto& other) { return other.Id > id && brings(other); })) continue;
        files_.DeleteFile(InstalledPath(table));
        for (auto& other : packages_)
            if (brings(other)) covered.push_back(other.Id);
    }
    for (const int older : covered) RemovePackage(older);
    Save();
}

std::vector<SilentUpdateManager::Mark> SilentUpdateManager::OnTrial() const {
    std::vector<Mark> all;
    for (auto& package : packages_)
        if (const Mark mark{package.Id, package.Crc}; package.Installed && !Holds(trial_.Good, mark))
            all.push_back(mark);
    return all;
}
void SilentUpdateManager::BeginTrial() {
    if (OnTrial().empty() || std::exchange(is_on_trial_, true)) return;
    trial_start_ = DeviceClock::Monotonic();
    ++trial_.FailedStarts;
    SaveTrial();
}
void SilentUpdateManager::IgnoreThisStart() {
    if (!std::exchange(is_on_trial_, false)) return;
    --trial_.FailedStarts;
    SaveTrial();
}
// If the player leaves within the first seconds, this start doesn't count as failed. If they leave later, it does:
// perhaps the game hangs.
void SilentUpdateManager::OnLeft() {
    constexpr std::int64_t kGraceTime = 10'000;  // In milliseconds.
    if (!is_on_trial_ || DeviceClock::Monotonic() - trial_start_ > kGraceTime) return;
    was_left_ = true;
    IgnoreThisStart();
}
void SilentUpdateManager::OnCameBack() {
    if (std::exchange(was_left_, false)) BeginTrial();
}
void SilentUpdateManager::RefuseBad() {
    constexpr int kStarts = 2;
    if (trial_.FailedStarts < kStarts) return;
    for (auto& package : OnTrial()) {
        LogBook::Warning(
            fmt::format("Update package {} is removed, because the game didn't start with it", package.Id));
        trial_.Refused.push_back(package);
        RemovePackage(package.Id);
    }
    trial_.FailedStarts = 0;
    SaveTrial();
}
void SilentUpdateManager::OnBoardLoaded() { used_ = OnTrial(); }
void SilentUpdateManager::OnStartSucceeded() {
    if (used_.empty()) return;
    for (auto& package : std::exchange(used_, {})) trial_.Good.push_back(package);
    is_on_trial_ = false;
    trial_.FailedStarts = 0;
    SaveTrial();
}
void SilentUpdateManager::SaveTrial() {
    Json trial;
    WriteRecord(trial_, trial);
    files_.WriteFile(kTrial, JsonText::Write(trial));
    Preferences::Flush();  // Write to disk now: the tables on trial may crash the game at any moment.
}

void SilentUpdateManager::ApplyPendingAndReloadScene(std::int64_t time_in_background) {
    const auto start = AsyncInitService::Current();
    if (time_in_background < TIME_BEFORE_APPLY || !start || !start->IsAllComponentsInited()) return;
    // The reward of a video ad may belong to something on the present board, which a reload would replace.
    if (const auto ads = AdsService::Current(); ads && ads->IsPlaying()) return;
    if (ApplyPendingPackages())
        TravelService::Current()->To(ProfileService::Current()->CurrentProfile()->NextFieldName());
}

std::optional<std::string> SilentUpdateManager::InstalledTable(const std::string& path) {
    auto table = files_.ReadFile("Packages/Installed/" + path);
    if (table) BeginTrial();
    return table;
}
SilentUpdatePackage* SilentUpdateManager::Find(int id) {
    const auto found = std::ranges::find(packages_, id, &SilentUpdatePackage::Id);
    return found == packages_.end() ? nullptr : &*found;
}
void SilentUpdateManager::Save() {
    Json list;
    WriteRecord(packages_, list);
    files_.WriteFile(kList, JsonText::Write(list));
}
std::string SilentUpdateManager::List(bool installed) const {
    std::string all;
    for (auto& package : packages_)
        if (package.Installed == installed) all += (all.empty() ? "" : ", ") + std::to_string(package.Id);
    return all;
}

namespace {
constexpr std::string_view KEY = "SilentUpdateInitComponent_lastCheckedVersion";
}
void SilentUpdateInitComponent::Execute() {
    if (!Backend::HasAddress()) return Complete();
    const auto updates = New<SilentUpdateManager>();
    SilentUpdateService::SetManager(updates);
    if (Preferences::Text(KEY, "") == QvVersion::Get().ProductionVersion()) {
        updates->Init({});
        return Complete();
    }
    Tween(this).RealTime().Wait(TIMEOUT).Call([this] { Complete(); });
    updates->Init({this, &SilentUpdateInitComponent::OnInit});
}
void SilentUpdateInitComponent::OnInit(bool ok) {
    if (IsCompleted()) return;
    Tween::Kill(this);
    if (ok) {
        Preferences::Set(KEY, QvVersion::Get().ProductionVersion());
        SilentUpdateService::Current()->ApplyPendingPackages();
    }
    Complete();
}
