// The publisher's services on the device, a class each. Every member is one native call: its name, its arguments in
// their order, and the kind of its result say all. What takes time comes back as a notice (notification_center.h).
// A call that fails throws NativeError to whoever made it.
//
//     struct kvoPurchase : Facade<kvoPurchase> {
//         static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoPurchaseTolmWrapper";
//         static void restorePurchases() { Call("restorePurchases"); }
//     };
//
// What the desktop answers stands beside it in stand_in.cpp, or in the folder of the feature that it plays for.
#pragma once
#include "bridge/notification_center.h"
#include "engine/system/native.h"

namespace KVOSDK {
using Text = std::optional<std::string>;  // of a platform that may have none

template <class Self>
struct Facade {
protected:
    template <class Result = void, class... A>
    static Result Call(const char* method, const A&... arguments) {
        return Native::Call<Result>(Self::kClass, method, arguments...);
    }
};

struct kvoCommon {
    static constexpr auto THIRDPARTYTARGETEDADVERTISING = "THIRDPARTYTARGETEDADVERTISING";  // what a player may accept
};

struct kvoManager : Facade<kvoManager> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoManagerTolmWrapper";
    static std::int64_t userID() { return Call<std::int64_t>("userID"); }
    static void setUserID(std::int64_t id) { Call("setUserID", id); }
    static bool isInitialized() { return Call<bool>("isInitialized"); }
    static void showSupport() { Call("showSupport"); }
    static void showPrivacy() { Call("showPrivacy"); }
    static void showTerms() { Call("showTerms"); }
    static bool checkForInternetConnectionAndAlert(bool alert) {
        return Call<bool>("checkForInternetConnectionAndAlert", alert);
    }
    static bool didAcceptPolicyControl(const std::string& control) {
        return Call<bool>("didAcceptPolicyControl", control);
    }
    static void setLimitEventAndDataUsage(bool limit) { Call("setLimitEventAndDataUsage", limit); }
    static void addPolicyListener(const NotificationHandler& will_show, const NotificationHandler& completed) {
        auto& center = NotificationCenter::Instance();
        center.AddObserver(will_show, "KVO_POLICY_LISTENER_WILLSHOWPOLICIES");
        center.AddObserver(completed, "KVO_POLICY_LISTENER_ONPOLICIESCOMPLETED");
    }
};

// Signing in with the publisher. The screens that it presents report with notices that begin with KVO_QUOR_.
struct kvoQuor : Facade<kvoQuor> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoQuorTolmWrapper";
    static Text currentQuorId() { return Call<Text>("currentQuorId"); }
    static Text currentQuorDisplayName() { return Call<Text>("currentQuorDisplayName"); }
    static bool isCurrentAuthenticated() { return Call<bool>("isCurrentAuthenticated"); }
    static bool isQuorInitialized() { return Call<bool>("isQuorInitialized"); }
    static void logoutCurrentUser() { Call("logoutCurrentUser"); }
    static void presentSignIn() { Call("presentSignIn"); }
    static void presentProfile() { Call("presentProfile"); }
};

// What the publisher set for this game; `otherwise` for what isn't set.
struct kvoSettings : Facade<kvoSettings> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoSettingsTolmWrapper";
    static Text getString(const std::string& key, const Text& otherwise) {
        return Call<Text>("getString", key, otherwise);
    }
};

// Notices that the device shows while the game is in the background.
struct kvoLocalNotificationManager : Facade<kvoLocalNotificationManager> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoLocalNotificationManagerTolmWrapper";
    // Answers its id. `replaces`: takes the place of the one that was given that number.
    static std::int64_t scheduleNotification(const std::string& title, const std::string& content, int icon,
                                             std::int64_t replaces, std::int64_t unix_milliseconds, bool auto_dismiss) {
        return Call<std::int64_t>("scheduleNotification", title, content, icon, replaces, unix_milliseconds,
                                  auto_dismiss);
    }
    static void cancelNotification(std::int64_t id) { Call("cancelNotification", id); }
};
}  // namespace KVOSDK
