#include "profile/profile_manager.h"
#include <fmt/format.h>
#include <algorithm>
#include "core/currency.h"
#include "core/localization.h"
#include "core/record.h"
#include "core/settings.h"
#include "core/unsaved.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/scene/frame_budget.h"
#include "engine/system/bson.h"
#include "engine/system/time.h"
#include "profile/fresh_profile.h"
#include "profile/profile_migration.h"
#include "profile/user_purchases.h"
#include "ui/message.h"

namespace {
// A profile with a full board has some hundred kilobytes. Much larger data is no profile, and would only use up memory.
constexpr JsonLimits kLimits{.bytes = 8 << 20, .depth = 50};
constexpr std::string_view kNeeded[] = {"UserPurchasesComponent", "FieldDefComponent", "FogSaveComponent"};
// Members that the save format stores with 64 bits, even if the value is small.
const Bson::Names kLongs{"CreationTimestamp",     "UpdateTimestamp",
                         "LastIapTime",           "Playtime",
                         "EnergyLastUpdate",      "EnergyResetPurchase",
                         "EventEnergyLastUpdate", "EventEnergyResetPurchase",
                         "FreeEnergyClaimTime",   "EnergyLotteryResetTime",
                         "DailyTimerStart",       "FireflySleepTime",
                         "FireflyTapTime",        "Time",
                         "CalendarStart"};

std::string BuildType(const std::string& stored) {
    const auto& tag = QvVersion::Get().Tag;
    for (const char* type : {"qa", "stage", "prod"})
        if (tag == type || stored == type) return type;
    return tag;
}

bool HasPart(const ECSEntity& whole, std::string_view name) {
    return std::ranges::any_of(whole.GetComponentsBy<IECSSerializeable>(),
                               [&](auto& part) { return RecordKinds::NameOf(*part) == name; });
}

// Without this check, a damaged file without islands would be loaded as a new game, and overwrite its backup.
bool HasIslands(const UserProfile& profile) {
    for (const auto& field : profile.GetComponentsBy<FieldSaveComponent>())
        if (!HasPart(*field, "FieldDefComponent") || !HasPart(*field, "FogSaveComponent")) return false;
    return bool(profile.GetComponent<MainFieldSaveComponent>());
}

// Removes unreadable data from "ComponentsCache": single values if possible, otherwise whole components. Components
// that the game can't do without stay, so that reading the profile fails.
void LeaveOutUnreadable(Json& parent) {
    if (!parent.is_object()) return;
    const auto parts = parent.find("ComponentsCache");
    if (parts == parent.end() || !parts->is_object()) return;
    Json readable = Json::object();
    for (auto& [name, part] : parts->items()) {
        const auto record = RecordKinds::New(name);
        const bool island = dynamic_cast<const FieldSaveComponent*>(record.get()) != nullptr;
        if (island) LeaveOutUnreadable(part);
        if (island || RemoveUnreadable(part, name) || Holds(kNeeded, name)) readable[name] = std::move(part);
        else LogBook::Warning("Removed an unreadable part of the save: " + name);
    }
    *parts = std::move(readable);
}

void Tell(const std::string& key) {
    const auto text = [](const std::string& name) { return LocalizationService::Get(name, name); };
    Message{.Title = text(key + ".title"), .Text = text(key + ".message"), .OnAccept = Message::Nothing()}.Show();
}

tl::unexpected<ProfileError> Fail(ProfileError::Code code, std::string why) {
    return tl::unexpected(ProfileError{code, std::move(why)});
}
}  // namespace

tl::expected<std::shared_ptr<UserProfile>, ProfileError> ReadProfile(std::string_view bson, Unreadable parts,
                                                                     ProfileHeader* stored) try {
    using enum ProfileError::Code;
    auto document = Bson::Read(bson, kLimits);
    if (!document) return Fail(Unknown, document.error());
    ProfileHeader header;
    if (const auto known = ReadRecord(*document, header); !known) return Fail(Unknown, known.error());
    if (stored) *stored = header;
    const int version = header.SystemVersion, ours = UserProfile::PROFILE_VERSION;
    if (version > ours)
        return Fail(ClientUpdateRequired,
                    fmt::format("profileManager.SystemVersion ({}) < baseProfile.SystemVersion ({})", ours, version));
    const bool is_old = version != 0 && version != ours;
    if (is_old) ProfileMigration::RawMigrate(version, *document);
    if (document->contains("ClearProgress")) return DefaultProfileBuilder::Create();

    auto profile = New<UserProfile>();
    auto read = ReadRecord(*document, *profile);
    if (!read && parts == Unreadable::LeaveOut) {
        LeaveOutUnreadable(*document);
        profile = New<UserProfile>();
        read = ReadRecord(*document, *profile);
    }
    if (!read) return Fail(Unknown, read.error());
    if (!HasIslands(*profile)) return Fail(Unknown, "the save has no islands");
    const auto purse = profile->GetComponent<UserPurchasesComponent>();
    if (version == ours && (!purse || purse->GetStorageItem(Currency::Level).Amount < 1))
        return Fail(Unknown, "the save has no balances");
    DefaultProfileBuilder::SetupComponents(*profile);
    if (is_old) ProfileMigration::Migrate(version, *profile);
    profile->SystemVersion = ours;
    return profile;
} catch (const std::exception& e) { return Fail(ProfileError::Code::Unknown, e.what()); }

std::string ProfileManager::Encode() {
    ++profile_->Version;
    profile_->Timestamp = std::to_string(DeviceClock::Unix());
    profile_->GameVersion = QvVersion::Get().CurrentVersion();
    profile_->Platform = "android";  // Servers expect this name on all platforms.
    profile_->BuildType = BuildType(profile_->BuildType);
    profile_->Collect();
    Json document;
    WriteRecord(*profile_, document);
    std::string bson = Bson::Write(document, kLongs);
    if (bson.size() > kLimits.bytes)
        throw std::length_error(fmt::format("the save is too large: {} bytes", bson.size()));
    return bson;
}

tl::expected<std::string, std::string> ProfileManager::Save(IProfileDataMapper& data) try {
    FinishSaving();
    auto bson = Encode();
    if (auto saved = data.Save(bson); !saved) return tl::unexpected(saved.error());
    return bson;
} catch (const std::exception& e) { return tl::unexpected(std::string(e.what())); }

bool ProfileManager::AnythingToSave() {
    // In tests, waits for the running save, so that saves always happen in the same frames.
    const bool waits = !FrameBudget::measures;
    if (saving_.valid() && (waits || saving_.wait_for(std::chrono::seconds(0)) == std::future_status::ready))
        FinishSaving();
    return !ReadOnly() && !saving_.valid() && saved_ != ChangeCount();
}
void ProfileManager::SaveInBackground() {
    if (ReadOnly()) return;
    FinishSaving();
    in_this_save_ = ChangeCount();
    try {
        saving_ = std::async(std::launch::async, [data = data_, bson = Encode()] { return data->Save(bson); });
    } catch (const std::exception& e) { OnSaved(e.what()); }
}
void ProfileManager::FinishSaving() {
    if (!saving_.valid()) return;
    const auto saved = saving_.get();
    if (saved) saved_ = in_this_save_;
    OnSaved(saved ? "" : saved.error());
}
void ProfileManager::OnSaved(const std::string& error) {
    if (error.empty()) {
        failures_ = 0;
        told_ = false;
        return;
    }
    if (++failures_ == 1) LogBook::Error("The game can't be saved: " + error);
    if (failures_ >= 3 && !told_) TellNotSaved();
}
void ProfileManager::TellNotSaved() {
    told_ = true;
    Tell("common.message.not.saved");
}
void ProfileManager::TellBeganAnew() {
    if (std::exchange(began_anew_, false)) Tell("common.message.began.anew");
}

void ProfileManager::UploadCurrentProfile(BackendUploadMode mode, Later<std::string> on_done) {
    const auto cloud =
        mode == BackendUploadMode::NoUpload || keep_from_cloud_ ? nullptr : ProfileCloudService::Current();
    const auto send = [&](std::string bson, Later<std::string> sent) {
        cloud->Upload(profile_->ClientID, std::move(bson), mode == BackendUploadMode::ForceUpload, std::move(sent));
    };
    if (ReadOnly()) {
        if (!cloud || read_only_) return on_done("readonly");
        // Saving is on hold, for example during a lesson. Upload the last save: the player may continue on another
        // device.
        FinishSaving();
        for (const auto& copy : data_->Copies())
            if (copy.sum != SafeFile::Sum::Wrong && ReadProfile(copy.bytes))
                return send(copy.bytes, Always{[on_done] { on_done("readonly"); }});
        return on_done("readonly");
    }
    const auto changes = ChangeCount();
    auto bson = Save(*data_);
    OnSaved(bson ? "" : bson.error());
    if (!bson) return on_done(bson.error());
    saved_ = changes;
    cloud ? send(*std::move(bson), std::move(on_done)) : on_done("");
}
