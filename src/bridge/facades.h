// The publisher's services on the device: one class for each native class. Each function calls the native method of the
// same name, with the same arguments in the same order. Services that take time send their result later, as a
// notification (notification_center.h). If a native call fails, the function throws NativeError, unless its comment
// says otherwise.
//
//     struct kvoPurchase : Facade<kvoPurchase> {
//         static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoPurchaseTolmWrapper";
//         static void startPurchase() { Call("startPurchase"); }
//     };
//
// Desktops and tests have no native classes. There, the results come from stand_in.cpp, or from a ..._stand_in.cpp of
// the feature.
#pragma once
#include "bridge/notification_center.h"
#include "engine/base/ordered_map.h"
#include "engine/system/native.h"

namespace KVOSDK {
using Text = std::optional<std::string>;               // A native string that may be null.
using Details = OrderedMap<std::string, std::string>;  // Passed to native methods as JSON.
std::string ToJson(const std::vector<std::string>& list);
Text ToJson(const std::optional<Details>& details);

template <class Self>
struct Facade {
protected:
    template <class Result = void, class... A>
    static Result Call(const char* method, const A&... arguments) {
        return Native::Call<Result>(Self::kClass, method, arguments...);
    }
};

struct kvoCommon {
    // Argument of didAcceptPolicyControl(): whether the player accepts ads that are chosen by personal data.
    static constexpr auto THIRDPARTYTARGETEDADVERTISING = "THIRDPARTYTARGETEDADVERTISING";
};

struct kvoUtils : Facade<kvoUtils> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoUtilsTolmWrapper";
    struct kvoRect {  // On the screen, in pixels.
        float x = 0, y = 0, w = 0, h = 0;
    };
    enum kvoAnchorLocation : int { TOP, CENTER, BOTTOM, LEFT, RIGHT };
    static Text kvoUDID() { return Call<Text>("kvoUDID"); }  // The device's unique id.
};

struct kvoManager : Facade<kvoManager> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoManagerTolmWrapper";
    static std::int64_t userID() { return Call<std::int64_t>("userID"); }
    static void setUserID(std::int64_t id) { Call("setUserID", id); }
    static std::int64_t sessionCount() { return Call<std::int64_t>("sessionCount"); }
    static bool isInitialLaunch() { return Call<bool>("isInitialLaunch"); }
    static bool isInitialized() { return Call<bool>("isInitialized"); }
    static void showMoreGames() { Call("showMoreGames"); }
    static void showSupport() { Call("showSupport"); }
    static void showPrivacy() { Call("showPrivacy"); }
    static void showTerms() { Call("showTerms"); }
    static void showWebBrowser(const std::string& page) { Call("showWebBrowser", page); }
    static void removeWebBrowser() { Call("removeWebBrowser"); }
    static bool checkForInternetConnection() { return Call<bool>("checkForInternetConnection"); }
    static bool checkForInternetConnectionAndAlert(bool alert) {
        return Call<bool>("checkForInternetConnectionAndAlert", alert);
    }
    // If the call fails, returns false, as if the player hadn't accepted.
    static bool didAcceptPolicyControl(const std::string& control) try {
        return Call<bool>("didAcceptPolicyControl", control);
    } catch (const NativeError&) { return false; }
    static void setLimitEventAndDataUsage(bool limit) { Call("setLimitEventAndDataUsage", limit); }
    // Shows the publisher's intro, which ends with KVOBRANDING_NOTIFICATION_COMPLETED.
    static bool startBranding() { return Call<bool>("startBranding"); }
    static bool launchSDKByURLScheme(const std::string& scheme) { return Call<bool>("launchSDKByURLScheme", scheme); }
    static void addPolicyListener(const NotificationHandler& will_show, const NotificationHandler& completed) {
        auto& center = NotificationCenter::Instance();
        center.AddObserver(will_show, "KVO_POLICY_LISTENER_WILLSHOWPOLICIES");
        center.AddObserver(completed, "KVO_POLICY_LISTENER_ONPOLICIESCOMPLETED");
    }
    static void removePolicyListener(const NotificationHandler& will_show, const NotificationHandler& completed);

    // The CCS button opens the publisher's other games.
    using Rect = kvoUtils::kvoRect;
    using Anchor = kvoUtils::kvoAnchorLocation;
    // `width_of_screen`: the button's width, as a fraction of the screen's width (0 to 1).
    static Rect createCcsButtonBounds(float width_of_screen, Anchor horizontal, Anchor vertical);
    static void showCcsButton(const Rect& at) { Call("showCcsButton", std::vector{at.x, at.y, at.w, at.h}); }
    static void showCcsButton(const Rect& at, const std::string& location) {
        Call("showCcsButton", std::vector{at.x, at.y, at.w, at.h}, location);
    }
    static void showCcsButtonWithPixels(int x, int y, int w, int h, const std::string& location) {
        showCcsButton({float(x), float(y), float(w), float(h)}, location);
    }
    // Position and size are fractions of the screen (0 to 1).
    static void showCcsButtonWithPercent(float x, float y, float w, float h, const std::string& location);
    static void hideCcsButton() { Call("hideCcsButton"); }
    static bool isShowingCcsButton() { return Call<bool>("isShowingCcsButton"); }
};

// Sign-in to the player's account at the publisher. The screens send their result as a notification whose name begins
// with KVO_QUOR_.
struct kvoQuor : Facade<kvoQuor> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoQuorTolmWrapper";
    static Text currentQuorId() { return Call<Text>("currentQuorId"); }
    static Text currentQuorDisplayName() { return Call<Text>("currentQuorDisplayName"); }
    static bool isCurrentAuthenticated() { return Call<bool>("isCurrentAuthenticated"); }
    static bool isAuthenticated() { return isCurrentAuthenticated(); }
    static bool isCurrentGuest() { return Call<bool>("isCurrentGuest"); }
    static bool isCurrentPersonalized() { return Call<bool>("isCurrentPersonalized"); }
    static Text lastQuorId() { return Call<Text>("lastQuorId"); }
    static bool isLastGuest() { return Call<bool>("isLastGuest"); }
    static bool isQuorInitialized() { return Call<bool>("isQuorInitialized"); }
    static void logoutCurrentUser() { Call("logoutCurrentUser"); }
    static void presentSignIn() { Call("presentSignIn"); }
    static void presentSignInWithOrigin(const std::string& origin) { Call("presentSignInWithOrigin", origin); }
    static void presentProfile() { Call("presentProfile"); }
    static void presentProfileWithOrigin(const std::string& origin) { Call("presentProfileWithOrigin", origin); }
    static void presentNewsletterSignup() { Call("presentNewsletterSignup"); }
    static void presentNewsletterSignupWithOrigin(const std::string& origin) {
        Call("presentNewsletterSignupWithOrigin", origin);
    }
    static void performCrossAppLogin() { Call("performCrossAppLogin"); }
    static void changeQuorDisplayName(const std::string& name) { Call("changeQuorDisplayName", name); }
    static void fetchCurrentAppDataKey() { Call("fetchCurrentAppDataKey"); }
    static void selectQuorAppDataKey(const std::string& key) { Call("selectQuorAppDataKey", key); }
};

// The publisher's settings for this game.
struct kvoSettings : Facade<kvoSettings> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoSettingsTolmWrapper";
    static Text getString(const std::string& key, const Text& default_value) {
        return Call<Text>("getString", key, default_value);
    }
    static bool getBoolean(const std::string& key, bool default_value) {
        return Call<bool>("getBoolean", key, default_value);
    }
    static int getInteger(const std::string& key, int default_value) {
        return Call<int>("getInteger", key, default_value);
    }
    static std::int64_t getLong(const std::string& key, std::int64_t default_value) {
        return Call<std::int64_t>("getLong", key, default_value);
    }
    static double getDouble(const std::string& key, double default_value) {
        return Call<double>("getDouble", key, default_value);
    }
};

// Notifications that the device shows while the game is in the background.
struct kvoLocalNotificationManager : Facade<kvoLocalNotificationManager> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoLocalNotificationManagerTolmWrapper";
    // Returns the notification's id. `replaces`: any number. A later notification with the same number replaces this
    // one.
    static std::int64_t scheduleNotification(const std::string& title, const std::string& content, int icon,
                                             std::int64_t replaces, std::int64_t unix_milliseconds, bool auto_dismiss) {
        return Call<std::int64_t>("scheduleNotification", title, content, icon, replaces, unix_milliseconds,
                                  auto_dismiss);
    }
    static std::int64_t scheduleNotification(const std::string& title, const std::string& content, int icon,
                                             std::int64_t unix_milliseconds, bool auto_dismiss) {
        return Call<std::int64_t>("scheduleNotification", title, content, icon, unix_milliseconds, auto_dismiss);
    }
    static void cancelNotification(std::int64_t id) { Call("cancelNotification", id); }
};

struct kvoReporting : Facade<kvoReporting> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoReportingTolmWrapper";
    static Text getQuorId() { return Call<Text>("getQuorId"); }
};

// Asks players to rate the game.
struct kvoRating : Facade<kvoRating> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoRatingTolmWrapper";
    static bool canShowMainMenuRateButton() { return Call<bool>("canShowMainMenuRateButton"); }
    static void mainMenuGiveFeedback() { Call("mainMenuGiveFeedback"); }
    static void mainMenuRateApp() { Call("mainMenuRateApp"); }
    static void userDidSignificantEvent() { Call("userDidSignificantEvent"); }
    static void enableRatingsPrompt() { Call("enableRatingsPrompt"); }
    static void disableRatingsPrompt() { Call("disableRatingsPrompt"); }
};

struct kvoAgeGate : Facade<kvoAgeGate> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoAgeGateTolmWrapper";
    static void ageRequirementHasBeenMet(bool met) { Call("ageRequirementHasBeenMet", met); }
};

// For a button to the publisher's other games that the game draws itself: data for drawing the button, and reports
// about its use.
struct kvoCrossSellButton : Facade<kvoCrossSellButton> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoCrossSellButtonWrapper";
    static Text getCsbButtonInfo() { return Call<Text>("getCsbButtonInfo"); }
    static void csbButtonShownWithGameLocation(const std::string& location) {
        Call("csbButtonShownWithGameLocation", location);
    }
    static void csbButtonRemoved() { Call("csbButtonRemoved"); }
    static void csbButtonClicked() { Call("csbButtonClicked"); }
};

struct kvoDiskUtils : Facade<kvoDiskUtils> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoDiskUtilsTolmWrapper";
    static std::int64_t availableDiskSpace() { return Call<std::int64_t>("availableDiskSpace"); }  // In bytes.
};
}  // namespace KVOSDK
