#include "profile/profile_slots.h"
#include <algorithm>
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/preferences.h"
#include "profile/fresh_profile.h"

namespace {
constexpr std::string_view kActive = "ActiveSlotId";

// Moves a profile from the preferences, where old versions of the game stored it, to its file.
void MoveFromPreferences(StorageBinaryFileDataMapper& to) try {
    const auto text = Preferences::Text(to.Name());
    if (!text) return;
    const auto document = JsonText::Parse(*text);
    if (!document || !document->is_object())
        return LogBook::Warning("An old save in the preferences can't be read: " + to.Name());
    if (!to.IsDataExists())
        if (const auto saved = to.Save(Bson::Write(*document)); !saved) return LogBook::Warning(saved.error());
    Preferences::Delete(to.Name());
    Preferences::Flush();
} catch (const std::exception& e) {
    LogBook::Warning("An old save can't be moved out of the preferences: " + std::string(e.what()));
}
}  // namespace

std::string ProfileSlots::DeveloperSlot(int number) {
    return std::string(DEFAULT_SLOT_ID) + (number > 0 ? "_" + std::to_string(number) : "");
}
bool ProfileSlots::IsDeveloperSlot(std::string_view slotId) {
    for (int i = 1; has_developer_slots && i < MAX_SLOTS; ++i)
        if (slotId == DeveloperSlot(i)) return true;
    return false;
}

std::string ProfileSlots::ActiveSlotId() {
    std::string id = Preferences::Text(kActive, "");
    if (id.empty()) SetActiveSlotId(id = DEFAULT_SLOT_ID);
    return id;
}
void ProfileSlots::SetActiveSlotId(std::string_view slotId) { Preferences::Set(kActive, slotId); }

std::shared_ptr<StorageBinaryFileDataMapper> ProfileSlots::GetDataMapper(std::string_view slotId) {
    const bool plain = std::ranges::none_of(slotId, [](unsigned char c) { return c < ' ' || c == '/' || c == '\\'; });
    if (slotId.empty() || !plain || slotId.find("..") != slotId.npos) return nullptr;
    std::string path(DEFAULT_SLOT_ID);
    if (slotId != DEFAULT_SLOT_ID) path += "." + std::string(slotId);
    auto mapper = std::make_shared<StorageBinaryFileDataMapper>(path);
    MoveFromPreferences(*mapper);
    return mapper;
}

std::shared_ptr<ProfileManager> ProfileSlots::LoadWhatIsLeft(const std::shared_ptr<IProfileDataMapper>& data) {
    for (const auto& copy : data->Copies())
        if (const auto read = ReadProfile(copy.bytes, Unreadable::LeaveOut)) return New<ProfileManager>(data, *read);
    return nullptr;
}

ProfileSlots::Loaded ProfileSlots::Load(std::shared_ptr<IProfileDataMapper> data) {
    using enum ProfileError::Code;
    Loaded loaded;
    std::shared_ptr<UserProfile> profile;
    for (const auto& copy : data->Copies()) {
        loaded.dataExists = true;
        if (copy.sum == SafeFile::Sum::Wrong) {
            if (!loaded.error) loaded.error = ProfileError{Unknown, "the save has a wrong checksum"};
            continue;
        }
        // If the checksum is right, the backup can't be better than this copy: leave out what can't be read.
        const auto unreadable = copy.sum == SafeFile::Sum::Right ? Unreadable::LeaveOut : Unreadable::IsAnError;
        ProfileHeader stored;
        auto read = ReadProfile(copy.bytes, unreadable, &stored);
        if (read) {
            profile = *read;
            loaded.error.reset();
            if (stored.SystemVersion != 0 && stored.SystemVersion != profile->SystemVersion)
                loaded.old = {copy.bytes, stored.Version, stored.SystemVersion};
            break;
        }
        LogBook::Warning(data->Name() + ": " + read.error().ToString());
        if (!loaded.error) loaded.error = read.error();
        // If the save needs a newer version of the game, don't try the backup: it needs that version, too, or is
        // outdated.
        if (read.error().ErrorCode == ClientUpdateRequired) {
            loaded.error = read.error();
            break;
        }
    }
    if (!loaded.dataExists) loaded.error = ProfileError{BrokenFile, "resource not founded: " + data->Name()};
    loaded.manager = New<ProfileManager>(data, profile ? profile : DefaultProfileBuilder::Create());
    if (loaded.dataExists && loaded.error) loaded.manager->SetReadOnly();
    return loaded;
}

std::optional<ProfileError> ProfileSlots::SafeReplaceCurrentProfile(std::shared_ptr<IProfileDataMapper> data) {
    const auto loaded = Load(std::move(data));
    if (loaded.error) return loaded.error;
    const auto played = ProfileService::Current();
    if (played) played->FinishSaving();
    if (const auto saved = loaded.manager->Save(*GetDataMapper(ActiveSlotId())); !saved)
        return ProfileError{ProfileError::Code::Internal, saved.error()};
    if (played) played->SetReadOnly();  // Otherwise, its next save would overwrite the new profile.
    return {};
}

std::optional<ProfileError> ProfileSlots::CloneProfile(std::string_view srcSlotId, std::string_view dstSlotId) {
    const auto from = GetDataMapper(srcSlotId), to = GetDataMapper(dstSlotId);
    if (!from || !to) return ProfileError{ProfileError::Code::Internal, "invalid name of a slot"};
    for (const auto& copy : from->Copies()) {
        if (copy.sum == SafeFile::Sum::Wrong || !Bson::Read(copy.bytes)) continue;
        if (const auto saved = to->Save(copy.bytes); !saved)
            return ProfileError{ProfileError::Code::Unknown, saved.error()};
        break;
    }
    return {};
}

Done ProfileSlots::Replace(std::string_view slotId, std::string_view bson) {
    const auto slot = GetDataMapper(slotId);
    if (!slot) return tl::unexpected(std::string("invalid name of a slot"));
    if (const auto read = ReadProfile(bson); !read) return tl::unexpected(read.error().ToString());
    if (auto kept = slot->KeepReplaced(); !kept) return kept;
    return slot->Replace(bson);
}
Done ProfileSlots::Empty(std::string_view slotId) {
    const auto slot = GetDataMapper(slotId);
    if (!slot) return tl::unexpected(std::string("invalid name of a slot"));
    if (auto kept = slot->KeepReplaced(); !kept) return kept;
    slot->Delete();
    return {};
}

void ProfileSlots::RenewCopiedIds() {
    const std::string prefix = std::string(DEFAULT_SLOT_ID) + ".";
    std::error_code none;
    std::vector<std::string> ids;
    for (const auto& file : std::filesystem::directory_iterator(StorageBinaryFileDataMapper::RootDir(), none)) {
        const std::string name = file.path().filename().string();
        if (!name.starts_with(prefix) || !name.ends_with(".bin") || name.find(".broken-") != name.npos) continue;
        ids.push_back(name.substr(prefix.size(), name.size() - prefix.size() - 4));
    }
    for (const auto& id : ids) {
        const bool is_copy = id.ends_with("_backup") || id.ends_with("_replaced");
        const auto slot = is_copy || id.starts_with(DEFAULT_SLOT_ID) ? nullptr : GetDataMapper(id);
        if (!slot) continue;
        for (auto& [bytes, sum] : slot->Copies()) {
            if (sum == SafeFile::Sum::Wrong) continue;
            const auto document = Bson::Read(bytes);
            const std::string known = document ? LooseJson::Text(LooseJson::Member(*document, "ClientID")) : "";
            const auto fresh = Codecs::NewGuid();
            if (known.size() != fresh.size()) continue;
            // Replaces only the characters of the id, so that the save of a newer version stays intact.
            if (const auto saved = slot->Save(bytes.replace(bytes.find(known), known.size(), fresh)); !saved)
                LogBook::Error(saved.error());
            break;
        }
    }
}
