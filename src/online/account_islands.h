// Which island is played when somebody signs in or out, and when the server has one that was played elsewhere. Each
// account has a save slot of its own, beside that of whoever plays without one. Whenever there is more than one island,
// the player sees them and chooses. If she has played elsewhere meanwhile, she is asked anew: nothing goes that she
// hasn't seen. The one that she chose is written and read back before anything else changes, and only then its slot is
// played. One that can't be read keeps nobody from the others: its bytes stay on the device before anything takes its
// place. One that a newer game has saved is no such thing, and is left alone.
//
// However a sign-in is interrupted, the next start finds the player as she was before it.
#pragma once
#include "online/login_controller.h"
#include "online/profile_sync.h"
#include "online/save_choice.h"

class AccountIslands : public Object {
public:
    static bool IsOwnPlayed();  // that of who is signed in, rather than a guest's, as while a sign-in is under way
    explicit AccountIslands(Handle<LoginController> login);

    void RepairInterrupted();  // at the start
    void NoteLastPlayed();     // she comes to the island now that lies before her
    bool IsAway() const;       // the game lies there open, and she hasn't touched it for a while
    void TellSignedOut();      // once, if the device didn't know her any more when the game started
    void GoOnSigningIn();      // the game was loaded anew, and has closed the question which island she keeps
    void ShowSyncDialog();     // the server has another island than the one that is played
    void LogOut();             // asks first, and sends the island to the server; a guest begins anew
    // A newer game has saved the server's island, and she was told so in this run: she plays on with this one.
    bool WaitsForUpdate() const;

private:
    enum class Occasion { LogIn, Sync, LogOut };

    void OnSignedIn();
    void ProcessSyncStatus(ProfileSyncState state);
    void MoveIn();
    void OnSignedOut();
    void OnTouched();

    std::optional<TimeSpan> AgeOfPlayed() const;
    tl::expected<SaveSlot, ProfileError> Load(SaveWindowSlotType type);
    std::vector<SaveWindowSlotType> WithCloud(Occasion occasion) const;  // where the server has another one
    void Offer(const std::vector<SaveWindowSlotType>& types, Occasion occasion, bool again = false);
    void Choose(SaveSlot chosen, Occasion occasion);
    bool IsStillAsAsked(SaveSlot& chosen, Occasion occasion);
    Done KeepDamaged() const;
    void SwitchProfileSlot(const SaveSlot& chosen, ProfileSyncManager::UploadMode upload);
    void Tell(const ProfileError& error, Occasion occasion);

    void Send(ProfileSyncManager::UploadMode mode, Occasion occasion, Later<ProfileSyncManager::UploadStatus> on_sent);
    void Send(const SaveSlot& island, ProfileSyncManager::UploadMode mode, Occasion occasion,
              Later<ProfileSyncManager::UploadStatus> on_sent);
    void SendBeforeLogOut();
    void OnSentBeforeLogOut(ProfileSyncManager::UploadStatus status);
    void FinishLogOut(bool given_up = false);
    static void LeaveIsland();

    Handle<LoginController> login_;
    struct {
        std::string user, copy;  // whose islands the player chooses from, and that of the server as it came
        bool again = false;      // since that had changed
    } asked_;
    std::int64_t came_ = 0, last_played_ = 0;  // Unix seconds: to this island, and when she had left it
    std::int64_t touched_ = 0;                 // when she last touched anything; 0: not yet in this run
    bool was_told_of_newer_ = false;
    Connection state_changed_;
};
class AccountIslandsService : public QvService<AccountIslands> {};
