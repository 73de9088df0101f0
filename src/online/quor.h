// Sign-in to the player's account at the publisher. LogIn() and ConnectFacebook() open a screen of the publisher, and
// call back when the player has finished there. If either is called again in the meantime, only the latest callback is
// called.
#pragma once
#include "bridge/notification_center.h"

class QuorController : public Object {
public:
    enum class Result { Successful, Canceled, Error };
    using Done = Later<Result, const std::string&>;  // With an error message on failure.

    static bool IsAvailable();  // True if this device supports sign-in.
    static bool IsInitialized();
    static bool IsLoggedIn();
    static std::string CurrentQuorId();           // Empty if not signed in.
    static std::string CurrentQuorDisplayName();  // May be empty.

    void LogIn(Done done);
    // Adds Facebook to the player's account at the publisher. If the player cancels, the result is Error, not Canceled.
    void ConnectFacebook(Done done);
    void ManageProfile(Later<> done);  // Opens the profile screen, where the player can also sign out.
    // The Facebook id of the publisher's account, even if the device isn't signed in to Facebook. Empty if there is
    // none.
    static std::string CurrentFacebookId();
    static void LogOut();

private:
    void Present(void (*screen)(), Done done);
    void Listen(bool on);
    void ListenToProfile(bool on);
    void OnOk(const std::string& argument);
    void OnError(const std::string& argument);
    void OnCancel(const std::string& argument);
    void OnFacebook(const std::string& argument);
    void OnProfileClosed(const std::string& argument);
    void Answer(Result result, const std::string& why = "");
    Done done_;
    Later<> profile_closed_;
};
