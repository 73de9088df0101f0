// Signing in with the publisher. Its screen takes as long as the player does; whoever asks again in between is the one
// who gets the answer.
#pragma once
#include "bridge/notification_center.h"

class QuorController : public Object {
public:
    enum class Result { Successful, Canceled, Error };
    using Done = Later<Result, const std::string&>;  // the text says what went wrong

    static bool IsAvailable();  // on this device, at all
    static bool IsInitialized();
    static bool IsLoggedIn();
    static std::string CurrentQuorId();           // of who is signed in; empty: nobody
    static std::string CurrentQuorDisplayName();  // may be empty

    void LogIn(Done done);
    void ConnectFacebook(Done done);      // to the account that is signed in
    void ManageProfile(Later<> done);     // where she may sign out, too; done: she has closed it
    static std::string CurrentFacebookId();  // of that account, whether or not the device is signed in there; or empty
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
