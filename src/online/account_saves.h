// Decides which save the game loads after the player has signed in or out, or has played on another device. Each
// account has a save slot on this device. Guests (players who aren't signed in) have one, too.
//
// The guest, the account on this device, and the account on the server can each have a save. If there are several, the
// player sees them all and keeps one. If the server's save changes before the choice takes effect, the player is asked
// again, so that they never lose a save that they haven't seen. The chosen save is completely written before anything
// else changes. A damaged save can be replaced, too: its bytes are first copied to another file. If one of the saves
// comes from a newer version of the game, nothing is changed.
//
// If the game ends during a sign-in, the next start undoes the sign-in.
#pragma once
#include "online/login_controller.h"
#include "online/profile_sync.h"
#include "online/save_choice.h"

class AccountSaves : public Object {
public:
    // True if the game has loaded the signed-in account's save. False during a sign-in: until the end of it, the
    // guest's save stays loaded.
    static bool IsAccountSavePlayed();
    // Saves the game to its slot. While a lesson has put saving on hold, nothing is saved.
    static Done SavePlayed();
    explicit AccountSaves(Handle<LoginController> login);

    void RepairInterrupted();  // Call at start-up: undoes a sign-in during which the game ended.
    // Remembers when the player last played, which the question about saves shows. Call when they open the game or come
    // back to it.
    void NoteLastPlayed();
    bool IsAway() const;    // True if the player hasn't touched the open game for two minutes.
    void TellSignedOut();   // Tells the player, once, that the device has signed them out since the last run.
    void GoOnSigningIn();   // Continues a sign-in that was interrupted by a reload of the game.
    void ShowSyncDialog();  // Asks which save to keep, if the server has another one.
    void LogOut();          // Asks for confirmation, uploads the save and signs out. Then a new game begins.
    // True if the server's save comes from a newer version of the game, and the player has been told so. Don't ask them
    // again which save to keep.
    bool WaitsForUpdate() const;

private:
    // Why the player must choose a save. LogIn: they are signing in. Sync: they have played on another device. LogOut:
    // they are signing out.
    enum class Occasion { LogIn, Sync, LogOut };

    void OnSignedIn();
    void ProcessSyncStatus(ProfileSyncState state);
    void MoveIn();
    void OnSignedOut();
    void OnTouched();

    std::optional<TimeSpan> AgeOfPlayed() const;
    tl::expected<SaveSlot, ProfileError> Load(SaveWindowSlotType type);
    std::vector<SaveWindowSlotType> SavesToOffer(Occasion occasion) const;
    void Offer(Occasion occasion, bool again = false);
    void Choose(SaveSlot chosen, Occasion occasion);
    bool IsStillAsAsked(SaveSlot& chosen, Occasion occasion);
    Done KeepDamaged() const;
    void SwitchProfileSlot(const SaveSlot& chosen, Occasion occasion, ProfileSyncManager::UploadMode upload);
    void KeepPlayed(const SaveSlot& chosen, Occasion occasion);
    void GiveUpPlayed(const SaveSlot& chosen);
    void UploadKept(const SaveSlot& kept, Occasion occasion);
    void Tell(const ProfileError& error, Occasion occasion);
    void Tell(const std::string& why, Occasion occasion) { Tell({ProfileError::Code::Internal, why}, occasion); }

    void Send(const SaveSlot& slot, ProfileSyncManager::UploadMode mode, Occasion occasion,
              Later<ProfileSyncManager::UploadStatus> on_sent);
    void SendBeforeLogOut();
    void OnSentBeforeLogOut(ProfileSyncManager::UploadStatus status);
    void FinishLogOut(bool given_up = false);
    static void SwitchToGuest();

    Handle<LoginController> login_;
    // The latest question which save to keep.
    struct {
        std::string user, copy;  // The account's user id, and the server's save as the player saw it (BSON).
        bool again = false;      // The server's save had changed, so the player was asked again.
    } asked_;
    std::int64_t visit_start_ = 0, last_played_ = 0;  // In Unix seconds. `last_played_`: end of the previous visit.
    std::int64_t touched_ = 0;                        // Last touch, in Unix seconds. 0: none in this run.
    bool was_told_of_newer_ = false;
    Connection state_changed_;
};
class AccountSavesService : public QvService<AccountSaves> {};
