// The player's profile as the rest of the game sees it: one is current, it can be saved, and one of its fields is
// played.
#pragma once
#include <string>
#include "core/service.h"
#include "engine/base/later.h"
#include "engine/system/files.h"

class UserProfile;

enum class BackendUploadMode {
    NoUpload,    // saved on the device only
    SafeUpload,  // and sent to the server, unless that has something newer
    ForceUpload  // and sent at once: what another device has sent still stays until she has chosen
};

class IProfileManager : public Object {
public:
    virtual Handle<UserProfile> CurrentProfile() const = 0;
    virtual bool ReadOnly() const = 0;  // then it is neither changed nor saved
    virtual void SetReadOnly() = 0;     // for good: its place belongs to another profile now
    // Read-only until all that was answered here is let go: for lessons that put the board in an order of their own.
    virtual std::shared_ptr<void> HoldSaving() = 0;
    virtual void ToggleField(std::string_view field) = 0;  // "main", "event1" ...
    // Saves it first. The answer is what went wrong, or "".
    virtual void UploadCurrentProfile(BackendUploadMode mode, Later<std::string> on_done = {}) = 0;
    Done SaveNow() {  // on the device only
        Done saved;
        UploadCurrentProfile(BackendUploadMode::NoUpload, Always{[&](const std::string& wrong) {
                                 if (!wrong.empty()) saved = tl::unexpected(wrong);
                             }});
        return saved;
    }

    // For saves amid play, without a pause: returns at once, and everything that touches the save later waits for it.
    virtual bool AnythingToSave() = 0;  // SomethingToSave() was called since the last save that succeeded
    virtual void SaveMeanwhile() = 0;
    virtual void FinishSaving() = 0;
    virtual void TellNotSaved() = 0;   // to the player; it comes by itself when saves fail again and again
    virtual void TellBeganAnew() = 0;  // once, if this new game took the place of a save that can't be read
};

class ProfileService : public QvService<IProfileManager> {};

// Where saves go besides the device. There is none until the game has a server.
class IProfileCloud : public Object {
public:
    virtual void Upload(std::string clientId, std::string bson, bool force, Later<std::string> on_done) = 0;
};
class ProfileCloudService : public QvService<IProfileCloud> {};

// Where a profile goes as it was before it was brought to today's form, for whoever must help if that went wrong. No
// answer is waited for. There is none until the game has a server.
class IProfileSnapshotManager : public Object {
public:
    virtual void UploadSnapshot(std::string bson, const std::string& clientId, int profileVersion,
                                int systemVersion) = 0;
};
class ProfileSnapshotService : public QvService<IProfileSnapshotManager> {};
