// The copy of the island at the game's server, for players who are signed in. It is asked whether it holds an island
// that was played elsewhere, and takes this one after saves. An island that the player hasn't decided about is never
// written over: the server refuses what comes from another device, unless it is told that she chose.
#pragma once
#include "core/service.h"
#include "engine/base/signal.h"
#include "engine/system/time.h"
#include "online/backend.h"

enum class ProfileSyncState {
    Unknown,
    Loading,
    NoData,         // nothing there, or it was written by this device just now
    Same,           // written by this device before
    DataAvailable,  // another island is there: Pending() has it
    Error
};

struct ProfileRequestError {
    bool IsConnectionError = false;
    std::string LocalizedErrorKey;
};

struct PendingProgress {
    std::optional<ProfileRequestError> Error{};
    std::string RawData{};  // as BSON; what is damaged as it came
    TimeSpan Age{};         // since it was written
};

class ProfileSyncManager : public Object {
public:
    enum class UploadMode {
        WhenDue,  // after a save: not too often, and not while she has to choose
        Now,
        InPlace  // of whatever is there: the player saw it, and chose this one
    };
    enum class UploadStatus { Ok, Fail, Conflict, Cancelled };

    Signal<ProfileSyncState> OnSyncStatusChangedEvent;
    ProfileSyncState GetSyncStatus() const { return state_; }
    const PendingProgress& Pending() const { return pending_; }
    // By the server's latest word, though it may be out of reach since: for a week at most, also after a restart.
    static bool IsOtherThere();
    static void ForgetOther();  // she has chosen the one that she plays, whether or not the server can be told

    void Check();                      // asks anew, unless an answer is on its way
    void CheckAnew(Later<> on_known);  // and hears when it is known again, or that nobody answers
    bool IsCheckedAnew() const { return !on_known_.empty(); }
    // Cancelled: it wasn't sent, or she was no longer signed in when the answer came.
    void Upload(const std::string& clientId, std::string bson, UploadMode mode, Later<UploadStatus> on_complete = {});
    // She goes on here with the server's island. A server that can't be told now is told as soon as it answers, unless
    // another one is there by then.
    void NoteTaken(const std::string& clientId) { taken_ = {pending_.RawData, clientId}; }

    void OnLogin();
    void OnGoToForeground();
    void OnLogout();
    // What it says when the server doesn't answer; by itself that it is tried again.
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
        std::string copy, clientId, bson{};  // as it was there, and as it was sent last from here
    } taken_;
    int uploads_ = 0;                          // under way
    std::int64_t request_ = 0;                 // only the latest answer tells how things stand,
    bool is_late_ = false;                     // and not even that one if she was away meanwhile
    std::optional<DateTime> was_due_, asked_;  // an upload, and the server, last; by the device's clock
    std::vector<Later<>> on_known_;
};
class ProfileSyncService : public QvService<ProfileSyncManager> {};
