#include "profile/profile_manager.h"
#include <fmt/format.h>
#include <algorithm>
#include "core/currency.h"
#include "core/localization.h"
#include "core/settings.h"
#include "core/strange_values.h"
#include "core/unsaved.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/scene/frame_share.h"
#include "engine/system/bson.h"
#include "engine/system/time.h"
#include "profile/fresh_profile.h"
#include "profile/profile_migration.h"
#include "profile/user_purchases.h"
#include "ui/message.h"

namespace {
// A full board takes some hundred kilobytes. What is far larger is no profile, and would only fill the memory.
constexpr JsonLimits kLimits{.bytes = 8 << 20, .depth = 50};
constexpr std::string_view kNeeded[] = {"UserPurchasesComponent", "FieldDefComponent", "FogSaveComponent"};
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

// Without this check a file that has lost them would pass for a new game, and take the place of its backup.
bool HasIslands(const UserProfile& profile) {
    for (const auto& field : profile.GetComponentsBy<FieldSaveComponent>())
        if (!HasPart(*field, "FieldDefComponent") || !HasPart(*field, "FogSaveComponent")) return false;
    return bool(profile.GetComponent<MainFieldSaveComponent>());
}

// Takes out of "ComponentsCache" what can't be read: single values, or else whole parts, but for those that no game can
// do without.
void LeaveOutUnreadable(Json& parent) {
    if (!parent.is_object()) return;
    const auto parts = parent.find("ComponentsCache");
    if (parts == parent.end() || !parts->is_object()) return;
    Json readable = Json::object();
    for (auto& [name, part] : parts->items()) {
        const auto record = RecordKinds::New(name);
        const bool island = dynamic_cast<const FieldSaveComponent*>(record.get()) != nullptr;
        if (island) LeaveOutUnreadable(part);
        if (island || LeaveOutStrange(part, name) || Holds(kNeeded, name)) readable[name] = std::move(part);
        else LogBook::Warning("Left out of a profile: " + name);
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
    if (!HasIslands(*profile)) return Fail(Unknown, "its islands are missing");
    const auto purse = profile->GetComponent<UserPurchasesComponent>();
    if (version == ours && (!purse || purse->GetStorageItem(Currency::Level).Amount < 1))
        return Fail(Unknown, "its balances are missing");
    DefaultProfileBuilder::SetupComponents(*profile);
    if (is_old) ProfileMigration::Migrate(version, *profile);
    profile->SystemVersion = ours;
    return profile;
} catch (const std::exception& e) { return Fail(ProfileError::Code::Unknown, e.what()); }

std::string ProfileManager::Encode() {
    ++profile_->Version;
    profile_->Timestamp = std::to_string(DeviceClock::Unix());
    profile_->GameVersion = QvVersion::Get().CurrentVersion();
    profile_->Platform = "android";  // servers know the game by this word, whatever it runs on
    profile_->BuildType = BuildType(profile_->BuildType);
    profile_->Collect();
    Json document;
    WriteRecord(*profile_, document);
    std::string bson = Bson::Write(document, kLongs);
    if (bson.size() > kLimits.bytes) throw std::length_error(fmt::format("{} bytes are no profile", bson.size()));
    return bson;
}

tl::expected<std::string, std::string> ProfileManager::Save(IProfileDataMapper& data) try {
    FinishSaving();
    auto bson = Encode();
    if (auto saved = data.Save(bson); !saved) return tl::unexpected(saved.error());
    return bson;
} catch (const std::exception& e) { return tl::unexpected(std::string(e.what())); }

bool ProfileManager::AnythingToSave() {
    const bool waits = !FrameShare::measures;  // so that saves come at the same moments each time
    if (saving_.valid() && (waits || saving_.wait_for(std::chrono::seconds(0)) == std::future_status::ready))
        FinishSaving();
    return !ReadOnly() && !saving_.valid() && saved_ != ChangesToSave();
}
void ProfileManager::SaveMeanwhile() {
    if (ReadOnly()) return;
    FinishSaving();
    in_this_save_ = ChangesToSave();
    try {
        saving_ = std::async(std::launch::async, [data = data_, bson = Encode()] { return data->Save(bson); });
    } catch (const std::exception& e) { Note(e.what()); }
}
void ProfileManager::FinishSaving() {
    if (!saving_.valid()) return;
    const auto saved = saving_.get();
    if (saved) saved_ = in_this_save_;
    Note(saved ? "" : saved.error());
}
void ProfileManager::Note(const std::string& error) {
    if (error.empty()) {
        failures_ = 0;
        told_ = false;
        return;
    }
    if (++failures_ == 1) LogBook::Error("The game isn't saved: " + error);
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
        // Who leaves in the middle of a lesson finds on her other device all that she did before it.
        FinishSaving();
        for (const auto& copy : data_->Copies())
            if (copy.sum != KeptFile::Sum::Wrong && ReadProfile(copy.bytes))
                return send(copy.bytes, Always{[on_done] { on_done("readonly"); }});
        return on_done("readonly");
    }
    const auto changes = ChangesToSave();
    auto bson = Save(*data_);
    Note(bson ? "" : bson.error());
    if (!bson) return on_done(bson.error());
    saved_ = changes;
    cloud ? send(*std::move(bson), std::move(on_done)) : on_done("");
}
