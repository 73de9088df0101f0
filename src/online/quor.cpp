#include "online/quor.h"
#include "bridge/facades.h"
#include "engine/base/json.h"
#include "engine/scene/tween.h"
#include "engine/system/json_text.h"
#include "engine/system/main_thread.h"
#include "online/fb_token.h"

using KVOSDK::kvoQuor;

namespace {
struct QuorHelper : KVOSDK::Facade<QuorHelper> {  // Belongs to the game, not to the publisher's SDK.
    static constexpr auto kClass = "com.ostrivane.vospreygoog.QuorHelper";
    static bool CanSignIn() { return Call<bool>("CanSignIn"); }
    static void ConnectToFacebook() { Call("ConnectToFacebook"); }
    static KVOSDK::Text CurrentFacebookId() { return Call<KVOSDK::Text>("CurrentFacebookId"); }
};
}  // namespace

bool QuorController::IsAvailable() {
    try {
        return QuorHelper::CanSignIn();
    } catch (const NoNativeClass&) { return false; } catch (const NativeError&) {
        return true;  // Sign-in may work even if this check fails.
    }
}
bool QuorController::IsInitialized() try {
    if (!kvoQuor::isQuorInitialized()) return false;
    kvoQuor::isCurrentAuthenticated();  // Throws while the service isn't ready.
    return true;
} catch (const NativeError&) { return false; }
bool QuorController::IsLoggedIn() { return IsInitialized() && kvoQuor::isCurrentAuthenticated(); }
std::string QuorController::CurrentQuorId() { return IsLoggedIn() ? kvoQuor::currentQuorId().value_or("") : ""; }
std::string QuorController::CurrentQuorDisplayName() try {
    return kvoQuor::currentQuorDisplayName().value_or("");
} catch (const NativeError&) { return ""; }
std::string QuorController::CurrentFacebookId() try {
    return QuorHelper::CurrentFacebookId().value_or("");
} catch (const NativeError&) { return ""; }
void QuorController::LogOut() {
    if (IsLoggedIn()) kvoQuor::logoutCurrentUser();
}

void QuorController::Listen(bool on) {
    auto& center = KVOSDK::NotificationCenter::Instance();
    const std::pair<const char*, KVOSDK::NotificationHandler> all[] = {
        {"KVO_QUOR_SIGN_IN_SUCCEEDED", {this, &QuorController::OnOk}},
        {"KVO_QUOR_SIGN_IN_FAILED_WITH_ERROR", {this, &QuorController::OnError}},
        {"KVO_QUOR_USER_LOGIN_ERROR", {this, &QuorController::OnError}},
        {"KVO_QUOR_SIGN_IN_CANCELLED", {this, &QuorController::OnCancel}},
        {"KVO_QUOR_FACEBOOK_CONNECT", {this, &QuorController::OnFacebook}}};
    for (const auto& [name, handler] : all)
        on ? center.AddObserver(handler, name) : center.RemoveObserver(handler, name);
}

void QuorController::LogIn(Done done) { Present(kvoQuor::presentSignIn, std::move(done)); }
void QuorController::ConnectFacebook(Done done) { Present(QuorHelper::ConnectToFacebook, std::move(done)); }
void QuorController::Present(void (*screen)(), Done done) {
    done_ = std::move(done);
    try {
        Listen(true);
        screen();
    } catch (const std::exception& e) {
        MainThread::Post([answer = Later<>(this, [this, why = std::string(e.what())] { Answer(Result::Error, why); })] {
            answer();
        });
    }
}
void QuorController::Answer(Result result, const std::string& why) {
    Listen(false);
    done_.Once(result, why);
}
void QuorController::OnOk(const std::string&) { Answer(Result::Successful); }
void QuorController::OnError(const std::string& argument) {
    const auto json = JsonText::Parse(argument);
    const std::string why = json ? LooseJson::Text(LooseJson::Member(*json, "error")) : "";
    Answer(Result::Error, why.empty() ? argument : why);
}
void QuorController::OnFacebook(const std::string& argument) {
    const auto json = JsonText::Parse(argument);
    const std::string why = json && json->is_object() ? LooseJson::Text(LooseJson::Member(*json, "error")) : argument;
    if (!why.empty()) Answer(Result::Error, why);
    else if (FbTokenHelper::SyncTolmFbWithNative()) Answer(Result::Successful);
    else Answer(Result::Error, "cancelled");
}
// The screen sometimes reports a cancellation although the player has signed in, so this checks again a few seconds
// later.
void QuorController::OnCancel(const std::string&) {
    Listen(false);
    Tween(this).RealTime().Wait(3).OnEnd([this] { Answer(IsLoggedIn() ? Result::Successful : Result::Canceled); });
}

void QuorController::ListenToProfile(bool on) {
    auto& center = KVOSDK::NotificationCenter::Instance();
    const KVOSDK::NotificationHandler closed{this, &QuorController::OnProfileClosed};
    for (const auto* name :
         {"KVO_QUOR_PROFILE_FAILED_WITH_ERROR", "KVO_QUOR_PROFILE_SUCCEEDED", "KVO_QUOR_PROFILE_CANCELLED"})
        on ? center.AddObserver(closed, name) : center.RemoveObserver(closed, name);
}
void QuorController::ManageProfile(Later<> done) {
    profile_closed_ = std::move(done);
    try {
        ListenToProfile(true);
        kvoQuor::presentProfile();
    } catch (const NativeError& e) {
        LogBook::Warning(std::string("The publisher's profile screen can't be opened: ") + e.what());
        MainThread::Post([closed = Later<>(this, [this] { OnProfileClosed(""); })] { closed(); });
    }
}
void QuorController::OnProfileClosed(const std::string&) {
    ListenToProfile(false);
    profile_closed_.Once();
}
