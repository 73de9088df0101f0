// Signs the player in and out, on the device and at the game's server. AccountSaves decides which save the game loads
// after that: it listens to OnSignedIn and ends the sign-in with Finish() or SignOut().
//
//     LoginController::Current()->LogIn("settings");
//
// The player can also sign out on the publisher's profile screen: this raises OnSignedOut.
//
// Current() is null if the device has no sign-in, or the game has no server.
#pragma once
#include "core/login.h"
#include "core/record.h"
#include "engine/base/signal.h"
#include "online/quor.h"
#include "online/social.h"

class LoginController : public ILogin {
public:
    static Handle<LoginController> Current() { return dynamic_cast<LoginController*>(LoginService::Current().Get()); }
    LoginController();

    bool IsLoggedIn() const override { return QuorController::IsLoggedIn(); }
    std::string UserId() const override { return QuorController::CurrentQuorId(); }
    std::string SupportId() const override;
    std::optional<std::string> BackendToken() const override;
    std::string DisplayName() const;  // Cut off after 50 characters.

    void LogIn(std::string_view from) override { LogIn(from, {}); }
    // If the player is already signed in, and Facebook is connected, opens the publisher's profile screen instead.
    // `done` is called when the server has accepted the player, when the player has cancelled, or after an error
    // message.
    using Answered = Later<const SocialResponse&>;
    void LogIn(std::string_view from, Answered done);
    bool IsChoosing() const override;
    bool WillChoose() const override;
    bool HasAnotherSave() const override;
    bool IsChoiceBlocked() const override;
    bool ChooseNow() override;
    void ChooseFirst(Ask ask, Later<bool> done) override;
    Signal<> OnSignedIn;        // The server has accepted the player, but which save to load isn't decided yet.
    bool IsInProgress() const;  // True during a sign-in, also if the game was reloaded meanwhile.
    void Finish();              // Marks the sign-in as ended.
    void SignOut();             // Signs the player out. Also cancels a sign-in.

    // Signs in at the game's server. `done` gets an error message, or "" on success. "timeout": no connection.
    void LoginToBackend(Later<std::string> done);
    void ConnectFacebook(Answered done = {});  // Adds the player's Facebook account, to find friends.
    void ManageProfile(Later<> done = {});     // Opens the publisher's profile screen.
    Signal<> OnSignedOut;                      // Raised after a sign-out on the publisher's profile screen.
    // Posts a link on Facebook. If necessary, the player signs in and connects Facebook first.
    void ShareUrl(const FeedPost& link, std::string_view from, Answered done = {});

private:
    struct VtSessionUser {
        std::string UserId, BackendToken, SupportId, Name;  // `Name` comes from Facebook.
        void Describe(Members& m) {
            m("UserId", UserId)("BackendToken", BackendToken)("SupportId", SupportId)("Name", Name);
        }
    };

    void OnAnswered(QuorController::Result result, const std::string& why);
    void LoginToBackend(const SocialUser& user, Later<std::string> done);
    void OnKnown(const std::string& error);
    void OnProfileClosed(const std::string& user, const Later<>& done);
    void Refuse(const std::string& why);
    static void TellWhy(const std::string& error);

    std::shared_ptr<QuorController> quor_ = New<QuorController>();
    VtSessionUser user_;
    Answered logged_in_;
};
