// All that is kept of a player: an entity whose components belong to the features, each of which reads and writes its
// own in place. ProfileService's manager owns the current one; every load makes a new one.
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

// What can be known of a saved profile without reading all of it.
struct ProfileHeader {
    std::string ClientID;   // of this profile; others may have had the same player
    int SystemVersion = 0;  // of the form of the save; 0: never saved
    int Version = 0;        // counts the saves
    std::string Timestamp;  // of the last save: Unix seconds
    std::string GameVersion;
    std::optional<std::vector<int>> VersionsHistory;  // forms of saves that it went through
    std::string Platform;
    std::string BuildType;  // "qa" once a build for testers has saved it
    void Describe(Members& m);
};

class UserProfile : public Component<UserProfile, ECSEntity>, public ProfileHeader {
public:
    static constexpr int PROFILE_VERSION = 3032;

    bool HasField(std::string_view name) const { return bool(FindField(name)); }
    void ToggleField(std::string_view name);
    const std::string& NextFieldName() const { return next_field_name_; }  // to be played after the next load

    // The island that is played. Once its board stands, ToggleField doesn't change it any more: what the board still
    // does belongs to it, until the profile is loaded anew.
    Handle<FieldSaveComponent> Field() const { return played_field_ ? played_field_ : next_field_; }
    std::string_view PlayedFieldName() const { return Field() ? Field()->Name() : ""; }

    // On as soon as the board stands: from then on a save holds the state of the running game.
    void SetAllowDataCollect(bool allow);
    void Collect();  // the first half of every save; throws when something that matters can't be collected

    StorageItem& GetStorageItem(std::string_view currency);  // a balance; good as long as the profile
    Handle<BaseInformationSaveComponent> BaseInformation() const;
    Handle<UserSettingsComponent> Settings() const;
    Handle<SequenceSaveComponent> SequenceSave() const;

    void Describe(Members& m);

    static const std::string& GetSessionId();  // of this run of the game
    static const std::string& GetSessionDate();

protected:
    void WriteComponent(Members& m, IECSSerializeable& component) override;

private:
    Handle<FieldSaveComponent> FindField(std::string_view name) const;
    std::string next_field_name_;
    Handle<FieldSaveComponent> next_field_, played_field_;
};
