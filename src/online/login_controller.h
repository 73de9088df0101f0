// Signing in and out, at the device and at the game's server. Which island is played then is not decided here:
// online/account_islands.h hears OnSignedIn, and says with Finish() or SignOut() how the sign-in ended.
//
//     LoginController::Current()->LogIn("settings");
//
// The publisher's profile screen signs out, too: then its islands hear OnSignedOut.
//
// There is one only where the device can sign players in and the game has a server.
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
    std::string DisplayName() const;  // as players read it: a very long one is cut

    void LogIn(std::string_view from) override { LogIn(from, {}); }
    // Who is in already gets her profile. The response comes once the server knows her; what went wrong she was told.
    using Answered = Later<const SocialResponse&>;
    void LogIn(std::string_view from, Answered done);
    bool IsChoosing() const override;
    bool WillChoose() const override;
    bool HasAnother() const override;
    bool IsKeptFromChoosing() const override;
    bool ChooseNow() override;
    void ChooseFirst(Ask ask, Later<bool> done) override;
    Signal<> OnSignedIn;        // the server knows her; she still waits for her island
    bool IsInProgress() const;  // a sign-in, perhaps one that the end of the game interrupted
    void Finish();              // of a sign-in
    void SignOut();             // she is nobody again, and a sign-in that was under way is over

    void LoginToBackend(Later<std::string> done);  // "": it worked; what went wrong may be a connection, "timeout"
    void ConnectFacebook(Answered done = {});  // where her friends are
    void ManageProfile(Later<> done = {});     // at the publisher
    Signal<> OnSignedOut;                      // there
    // Shows her friends a link, and signs her in first if need be.
    void ShareUrl(const FeedPost& link, std::string_view from, Answered done = {});

private:
    struct VtSessionUser {
        std::string UserId, BackendToken, SupportId, Name;  // the name is that at Facebook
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
