#include "profile/profile_slots.h"
#include <algorithm>
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/preferences.h"
#include "profile/fresh_profile.h"

namespace {
constexpr std::string_view kActive = "ActiveSlotId";

// Profiles were texts among the preferences once.
void MoveFromPreferences(StorageBinaryFileDataMapper& to) try {
    const auto text = Preferences::Text(to.Name());
    if (!text) return;
    const auto document = JsonText::Parse(*text);
    if (!document || !document->is_object()) return LogBook::Warning("An old profile can't be read: " + to.Name());
    if (!to.IsDataExists())
        if (const auto saved = to.Save(Bson::Write(*document)); !saved) return LogBook::Warning(saved.error());
    Preferences::Delete(to.Name());
    Preferences::Flush();
} catch (const std::exception& e) { LogBook::Warning("An old profile stays where it is: " + std::string(e.what())); }
}  // namespace

std::string ProfileSlots::MakersSlot(int number) {
    return std::string(DEFAULT_SLOT_ID) + (number > 0 ? "_" + std::to_string(number) : "");
}
bool ProfileSlots::IsMakersSlot(std::string_view slotId) {
    for (int i = 1; has_makers_slots && i < MAX_SLOTS; ++i)
        if (slotId == MakersSlot(i)) return true;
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
        if (copy.sum == KeptFile::Sum::Wrong) {
            if (!loaded.error) loaded.error = ProfileError{Unknown, "its checksum is wrong"};
            continue;
        }
        // What lies there as it was written holds nothing better in its backup.
        const auto strange = copy.sum == KeptFile::Sum::Right ? Unreadable::LeaveOut : Unreadable::IsAnError;
        ProfileHeader stored;
        auto read = ReadProfile(copy.bytes, strange, &stored);
        if (read) {
            profile = *read;
            loaded.error.reset();
            if (stored.SystemVersion != 0 && stored.SystemVersion != profile->SystemVersion)
                loaded.old = {copy.bytes, stored.Version, stored.SystemVersion};
            break;
        }
        LogBook::Warning(data->Name() + ": " + read.error().ToString());
        if (!loaded.error) loaded.error = read.error();
        if (read.error().ErrorCode == ClientUpdateRequired) {  // a copy of it would be as new, or out of date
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
        return ProfileError{ProfileError::Code::Unknown, saved.error()};
    if (played) played->SetReadOnly();  // it would overwrite the new one
    return {};
}

std::optional<ProfileError> ProfileSlots::CloneProfile(std::string_view srcSlotId, std::string_view dstSlotId) {
    const auto from = GetDataMapper(srcSlotId), to = GetDataMapper(dstSlotId);
    if (!from || !to) return ProfileError{ProfileError::Code::Internal, "no good name for a slot"};
    for (const auto& copy : from->Copies()) {
        if (copy.sum == KeptFile::Sum::Wrong || !Bson::Read(copy.bytes)) continue;
        if (const auto saved = to->Save(copy.bytes); !saved)
            return ProfileError{ProfileError::Code::Unknown, saved.error()};
        break;
    }
    return {};
}

Done ProfileSlots::Replace(std::string_view slotId, std::string_view bson) {
    const auto slot = GetDataMapper(slotId);
    if (!slot) return tl::unexpected(std::string("no good name for a slot"));
    if (const auto read = ReadProfile(bson); !read) return tl::unexpected(read.error().ToString());
    if (auto kept = slot->KeepReplaced(); !kept) return kept;
    return slot->Replace(bson);
}
Done ProfileSlots::Empty(std::string_view slotId) {
    const auto slot = GetDataMapper(slotId);
    if (!slot) return tl::unexpected(std::string("no good name for a slot"));
    if (auto kept = slot->KeepReplaced(); !kept) return kept;
    slot->Delete();
    return {};
}

void ProfileSlots::PartFromOtherDevice() {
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
            if (sum == KeptFile::Sum::Wrong) continue;
            const auto document = Bson::Read(bytes);
            const std::string known = document ? Loose::Text(Loose::Member(*document, "ClientID")) : "";
            const auto fresh = Codecs::NewGuid();
            if (known.size() != fresh.size()) continue;
            // In place: a newer game's save stays as it is otherwise.
            if (const auto saved = slot->Save(bytes.replace(bytes.find(known), known.size(), fresh)); !saved)
                LogBook::Error(saved.error());
            break;
        }
    }
}
