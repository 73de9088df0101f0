// The player's profile: everything that is saved. Its components belong to the features, which read and change them
// directly. The profile manager owns the current profile; each load creates a new one.
//
//     profile->GetStorageItem(Currency::Mana).Amount
//     profile->Field()->GetComponent<FogSaveComponent>()
#pragma once
#include <optional>
#include "core/entity.h"
#include "profile/field_save.h"

class BaseInformationSaveComponent;
class SequenceSaveComponent;
class UserSettingsComponent;
struct StorageItem;

// The part of a saved profile that can be read without the rest.
struct ProfileHeader {
    std::string ClientID;   // Identifies this profile. A player may have several.
    int SystemVersion = 0;  // Version of the save format. 0 if unknown.
    int Version = 0;        // Number of saves so far.
    std::string Timestamp;  // Time of the last save, in Unix seconds.
    std::string GameVersion;
    // All versions of the save format that this profile has had.
    std::optional<std::vector<int>> VersionsHistory;
    std::string Platform;
    std::string BuildType;  // "qa" if a test build has ever saved the profile.
    void Describe(Members& m);
};

class UserProfile : public Component<UserProfile, ECSEntity>, public ProfileHeader {
public:
    // Version of the save format. Each change of what is saved raises it by one: `./test profile` says when. Older
    // versions of the game then leave the save alone; otherwise, they would delete what they don't know.
    static constexpr int PROFILE_VERSION = 3032;

    bool HasField(std::string_view name) const { return bool(FindField(name)); }
    void ToggleField(std::string_view name);
    // The island to play after the next load.
    const std::string& NextFieldName() const { return next_field_name_; }

    // The island that is played. Once its board is loaded, ToggleField() doesn't change this until the next load, since
    // the board still belongs to this island.
    Handle<FieldSaveComponent> Field() const { return played_field_ ? played_field_ : next_field_; }
    std::string_view PlayedFieldName() const { return Field() ? Field()->Name() : ""; }

    // Call with true when the board is loaded: from then on, saves contain the state of the running game.
    void SetAllowDataCollect(bool allow);
    // Copies the state of the running game into the profile. Called before each save. Throws if important data can't be
    // collected.
    void Collect();

    // The balance of a currency. The reference stays valid as long as the profile exists.
    StorageItem& GetStorageItem(std::string_view currency);
    Handle<BaseInformationSaveComponent> BaseInformation() const;
    Handle<UserSettingsComponent> Settings() const;
    Handle<SequenceSaveComponent> SequenceSave() const;

    void Describe(Members& m);

    // Identify this run of the game in logs.
    static const std::string& GetSessionId();
    static const std::string& GetSessionDate();

protected:
    void WriteComponent(Members& m, IECSSerializeable& component) override;

private:
    Handle<FieldSaveComponent> FindField(std::string_view name) const;
    std::string next_field_name_;
    Handle<FieldSaveComponent> next_field_, played_field_;
};
