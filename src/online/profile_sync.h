// Keeps a copy of the save on the game's server, for players who are signed in. Uploads it after the game was saved,
// and checks whether the server has a save from another device. The server's save is never overwritten before the
// player has chosen which one to keep: the server refuses uploads from other devices, except with
// UploadMode::Overwrite.
#pragma once
#include "core/service.h"
#include "engine/base/signal.h"
#include "engine/system/time.h"
#include "online/backend.h"

enum class ProfileSyncState {
    Unknown,
    Loading,
    NoData,         // The server has no save, or has just received one from this device.
    Same,           // The server's save was uploaded by this device.
    DataAvailable,  // The server has a save from another device, see Pending().
    Error
};

struct ProfileRequestError {
    bool IsConnectionError = false;
    std::string LocalizedErrorKey;
};

struct PendingProgress {
    std::optional<ProfileRequestError> Error{};
    std::string RawData{};  // BSON. If damaged, the bytes as received.
    TimeSpan Age{};         // Time since the upload.
};

class ProfileSyncManager : public Object {
public:
    enum class UploadMode {
        // For uploads after the game was saved. Skipped shortly after the last one, and while the player must choose a
        // save.
        WhenDue,
        Now,
        Overwrite  // Replaces the server's save: the player has seen that one, and has chosen another.
    };
    enum class UploadStatus { Ok, Fail, Conflict, Cancelled };

    Signal<ProfileSyncState> OnSyncStatusChangedEvent;
    ProfileSyncState GetSyncStatus() const { return state_; }
    const PendingProgress& Pending() const { return pending_; }
    // True if the server had a save from another device when it last responded, at most a week ago. Also works after a
    // restart.
    static bool HasOtherSave();
    // From now on, HasOtherSave() returns false. Call when the player has chosen a save, even if the server can't be
    // reached.
    static void ForgetOtherSave();

    void Check();  // Checks the server, unless a request is running.
    // Like Check(), and calls back when the state is known or the request has failed. If the player signs out before
    // that, doesn't call back.
    void CheckAnew(Later<> on_known);
    bool IsCheckedAnew() const { return !on_known_.empty(); }
    // Cancelled: the save wasn't sent, or a newer request or a sign-out came before the response.
    void Upload(const std::string& clientId, std::string bson, UploadMode mode, Later<UploadStatus> on_complete = {});
    // Remembers that the player continues the server's save on this device. If the next upload fails, it is repeated as
    // soon as the server responds, unless the server has yet another save by then.
    void NoteTaken(const std::string& clientId) { taken_ = {pending_.RawData, clientId}; }

    void OnLogin();
    void OnGoToForeground();
    void OnLogout();
    // `out_of_reach`: the message if the server didn't respond. The default says that the game will try again.
    void ShowMessageForLastError(std::string_view out_of_reach = "cloud.button.error.message") const;

private:
    void Ask();
    void Send(const BackendRequest& request, const Backend::Done& done);
    void SetState(ProfileSyncState state);
    void Settle(ProfileSyncState state, PendingProgress pending);
    void OnChecked(const BackendResponse& response);
    UploadStatus OnUploaded(const BackendResponse& response);

    ProfileSyncState state_ = ProfileSyncState::Unknown;
    PendingProgress pending_;
    struct {
        // The server's save that the player continues on this device. `copy`: as received. `clientId`: its new id.
        // `bson`: as last uploaded from here.
        std::string copy, clientId, bson{};
    } taken_;
    int running_uploads_ = 0;
    std::int64_t request_ = 0;  // Number of the latest request. Responses to older ones are ignored.
    // True if the player was away during the request: the server is then checked again after the response.
    bool must_check_again_ = false;
    std::optional<DateTime> last_due_upload_, last_check_;  // By the device's clock.
    std::vector<Later<>> on_known_;
};
class ProfileSyncService : public QvService<ProfileSyncManager> {};
