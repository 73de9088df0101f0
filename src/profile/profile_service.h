// Access to the current profile: reading and saving it, and choosing the island to play.
#pragma once
#include <string>
#include "core/service.h"
#include "engine/base/later.h"
#include "engine/system/files.h"

class UserProfile;

enum class BackendUploadMode {
    // Save on the device only.
    NoUpload,
    // Save on the device and upload the save, unless the last upload was recent or the server has a save from another
    // device.
    SafeUpload,
    // Save on the device and upload the save at once. The server refuses it if it has a save from another device.
    ForceUpload
};

class IProfileManager : public Object {
public:
    virtual Handle<UserProfile> CurrentProfile() const = 0;
    virtual bool ReadOnly() const = 0;  // True while the profile can't be saved.
    virtual void SetReadOnly() = 0;     // Stops saving for good, for example when another profile replaces this one.
    // Stops saving until all returned pointers are released. For lessons that can't be continued from a save.
    virtual std::shared_ptr<void> HoldSaving() = 0;
    // Sets the island to play after the next load: "main", "event1" ...
    virtual void ToggleField(std::string_view field) = 0;
    // Saves the profile, then uploads it if `mode` says so. `on_done` gets an error message if saving failed, otherwise
    // "", even if the upload failed.
    virtual void UploadCurrentProfile(BackendUploadMode mode, Later<std::string> on_done = {}) = 0;
    Done SaveNow() {  // Saves without an upload.
        Done saved;
        UploadCurrentProfile(BackendUploadMode::NoUpload, Always{[&](const std::string& wrong) {
                                 if (!wrong.empty()) saved = tl::unexpected(wrong);
                             }});
        return saved;
    }

    // True if there are unsaved changes, and no save is running.
    virtual bool AnythingToSave() = 0;
    // Starts a save and returns at once, while another thread writes the file. FinishSaving() waits for that thread.
    virtual void SaveInBackground() = 0;
    virtual void FinishSaving() = 0;
    // Tells the player that the game can't be saved. Shown automatically if several saves fail in a row.
    virtual void TellNotSaved() = 0;
    // Tells the player, once, if this new game has replaced an unreadable save. Otherwise no effect.
    virtual void TellBeganAnew() = 0;
};

class ProfileService : public QvService<IProfileManager> {};

// Uploads saves to the server. ProfileCloudService::Current() is null if the game has no server.
class IProfileCloud : public Object {
public:
    virtual void Upload(std::string clientId, std::string bson, bool force, Later<std::string> on_done) = 0;
};
class ProfileCloudService : public QvService<IProfileCloud> {};

// Uploads the original of a save that was migrated, so that the support team can help if the migration went wrong.
// Nothing waits for the response. ProfileSnapshotService::Current() is null if the game has no server.
class IProfileSnapshotManager : public Object {
public:
    virtual void UploadSnapshot(std::string bson, const std::string& clientId, int profileVersion,
                                int systemVersion) = 0;
};
class ProfileSnapshotService : public QvService<IProfileSnapshotManager> {};
