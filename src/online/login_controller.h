// Signing in and out, and which island is played after that. Each account has a save slot of its own, beside that of
// whoever plays without one. Whenever there is more than one island, the player sees them and chooses; the one that she
// chose is written and read back before anything else changes, and only then its slot is played.
//
//     LoginController::Current()->LogIn("settings");
//
// There is one only where the device can sign players in and the game has a server. However a sign-in is interrupted,
// the next start finds the player as she was before it.
#pragma once
#include "core/login.h"
#include "online/profile_sync.h"
#include "online/quor.h"
#include "online/save_choice.h"
#include "online/social.h"

class LoginController : public ILogin {
public:
    static Handle<LoginController> Current() { return dynamic_cast<LoginController*>(LoginService::Current().Get()); }
    LoginController();

    bool IsLoggedIn() const override { return QuorController::IsLoggedIn(); }
    std::string UserId() const override { return QuorController::CurrentQuorId(); }
    std::string SupportId() const override;
    std::optional<std::string> BackendToken() const override;
    std::string DisplayName() const;  // as players read it: a very long one is cut
    bool PlaysOwnIsland() const;      // rather than a guest's, as while a sign-in is under way

    void LogIn(std::string_view from) override;
    bool IsChoosing() const override;
    void LogOut();              // asks first, and sends the island to the server
    void ShowSyncDialog();      // the server has another island than the one that is played
    bool IsInProgress() const;  // a sign-in, perhaps one that the end of the game interrupted
    void RepairInterrupted();   // at the start
    void Sync();                // with a new token, if the device has lost hers or the server no longer knows it
    void ConnectFacebook();     // where her friends are

private:
    enum class Occasion { LogIn, Sync, LogOut };
    struct VtSessionUser {
        std::string UserId, BackendToken, SupportId;
        void Describe(Members& m) { m("UserId", UserId)("BackendToken", BackendToken)("SupportId", SupportId); }
    };

    void OnSignedIn(QuorController::Result result, const std::string& why);
    void LoginToBackend(Later<std::string> done);  // "": it worked; what went wrong may be a connection, "timeout"
    void LoginToBackend(const SocialUser& user, Later<std::string> done);
    void OnKnown(const std::string& error);
    void ProcessSyncStatus(ProfileSyncState state);
    void MoveIn();
    void Refuse(const std::string& why);
    static void TellWhy(const std::string& error);
    void End();  // of a sign-in, however
    void SetInProgress(bool on);
    void Forget();  // who was signed in

    tl::expected<SaveSlot, ProfileError> Load(SaveWindowSlotType type);
    void Offer(const std::vector<SaveWindowSlotType>& types, Occasion occasion);
    void Choose(const SaveSlot& chosen, Occasion occasion);
    void SwitchProfileSlot(const SaveSlot& chosen, ProfileSyncManager::UploadMode upload);
    void Tell(const ProfileError& error, Occasion occasion);

    void SendBeforeLogOut();
    void OnSentBeforeLogOut(ProfileSyncManager::UploadStatus status);
    void FinishLogOut();

    std::shared_ptr<QuorController> quor_ = New<QuorController>();
    VtSessionUser user_;
    std::string asked_;  // whose islands the player chooses from
    Connection state_changed_;
};
