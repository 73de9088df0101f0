#include "bridge/stand_in.h"
#include <deque>
#include <map>
#include "bridge/facades.h"
#include "core/addresses.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/http.h"
#include "engine/system/json_text.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
#include "engine/system/time.h"

namespace {
const NativeStandIn::Part kNotices([](NativeStandIn& side) {
    const std::string center = "com.ostrivane.kvotolmandroid.notifications.NotificationCenterTolmWrapper";
    const std::string queue = "com.ostrivane.kvotolmandroid.notifications.NotificationQueueRunner";
    struct Waiting {
        std::string receiver;
        std::deque<std::string> envelopes;
    };
    const auto waiting = std::make_shared<Waiting>();
    side.On(center, "AddObserver");
    side.On(center, "RemoveObserver");
    side.On(queue, "setTolmMessageHandlerObjectName", [waiting](const NativeValues& name) {
        waiting->receiver = std::get<std::string>(name.at(0));
        return NativeValue();
    });
    side.On(queue, "post", [waiting](const NativeValues& notice) {
        waiting->envelopes.push_back(JsonText::Write(
            {{"name", std::get<std::string>(notice.at(0))}, {"arg", std::get<std::string>(notice.at(1))}}));
        return NativeValue();
    });
    side.On(queue, "FlushNotificationQueue", [waiting](const NativeValues&) {
        for (auto& envelope : waiting->envelopes) Native::Send(waiting->receiver, "HandleNativeMessage", envelope);
        waiting->envelopes.clear();
        return true;
    });
});

// Desktops can't schedule notifications, so they are kept here. The first frame after a notification's time shows it.
// This also works in the background, where the game still runs frames.
const NativeStandIn::Part kLocalNotices([](NativeStandIn& side) {
    using KVOSDK::kvoLocalNotificationManager;
    struct Notice {
        std::string title, text;
        std::int64_t at;  // In Unix milliseconds.
    };
    const auto waiting = std::make_shared<std::map<std::int64_t, Notice>>();
    side.On(kvoLocalNotificationManager::kClass, "scheduleNotification", [waiting](const NativeValues& a) {
        const auto id = std::get<std::int64_t>(a.at(3));
        (*waiting)[id] = {std::get<std::string>(a.at(0)), std::get<std::string>(a.at(1)),
                          std::get<std::int64_t>(a.at(4))};
        return id;
    });
    side.On(kvoLocalNotificationManager::kClass, "cancelNotification", [waiting](const NativeValues& a) {
        waiting->erase(std::get<std::int64_t>(a.at(0)));
        return NativeValue();
    });
    side.On("com.ostrivane.kvotolmandroid.notifications.TolmMessageQueueRunner", "FlushMessageQueue",
            [waiting, &side](const NativeValues&) {
                if (waiting->empty()) return true;
                const auto now = DeviceClock::Unix() * 1000;
                std::erase_if(*waiting, [&](const auto& one) {
                    if (one.second.at > now) return false;
                    side.ShowNotice(one.second.title, one.second.text);
                    return true;
                });
                return true;
            });
});

// The id of a player who isn't signed in. It is stored in the preferences, so each data folder has its own.
std::string PlayerId() {
    constexpr auto kKey = "PLAYER_ID";
    if (!Preferences::Has(kKey)) {
        Preferences::Set(kKey, Codecs::NewGuid());
        Preferences::Flush();
    }
    return Preferences::Text(kKey, "");
}

std::string player;  // Name for the next sign-in, see SignInAs().
constexpr auto kSignedIn = "SIGNED_IN_PLAYER";

bool IsSignedIn() { return !player.empty() && Preferences::Text(kSignedIn) == player; }

const NativeStandIn::Part kAccounts([](NativeStandIn& side) {
    using KVOSDK::kvoQuor;
    const std::string helper = "com.ostrivane.vospreygoog.QuorHelper";
    side.On(helper, "CanSignIn", [](const NativeValues&) { return !player.empty(); });
    // For Facebook, the player's id and access token are the same as their name.
    for (const char* what : {"GetFBAccessTokenTokenString", "GetFBAccessTokenUserId", "CurrentFacebookId"})
        side.On(helper, what, [](const NativeValues&) { return IsSignedIn() ? player : ""; });
    side.On(helper, "GetFBAccessTokenExpireDate", std::string("4102444800"));
    side.On(helper, "GetFBAccessTokenLastRefreshDate", std::string());
    side.On(helper, "ConnectToFacebook", [](const NativeValues&) {
        SendNotification("KVO_QUOR_FACEBOOK_CONNECT", "");
        return NativeValue();
    });
    // Posts to Facebook at once, without asking the player.
    side.On(helper, "OpenFacebookDialog", [](const NativeValues& asked) {
        const auto text = [&](std::size_t i) { return std::get<std::string>(asked.at(i)); };
        const auto close = [object = text(1), method = text(2), id = text(3)](const HttpResponse& posted) {
            const Json closed{{"error", posted.error}, {"cancelled", false}, {"raw", posted.body}};
            Native::Send(object, method, id + "|" + Codecs::ToBase64(JsonText::Write(closed)));
        };
        Http::Send({.url = Addresses::Get().Facebook + "/me/posts",
                    .method = "POST",
                    .headers = {{"Authorization", "Bearer " + player}, {"Content-Type", "application/json"}},
                    .body = text(0),
                    .follows = false,
                    .timeout = 10},
                   Always{close});
        return NativeValue();
    });
    side.On(kvoQuor::kClass, "isQuorInitialized", true);
    side.On(kvoQuor::kClass, "isCurrentAuthenticated", [](const NativeValues&) { return IsSignedIn(); });
    side.On(kvoQuor::kClass, "currentQuorId", [](const NativeValues&) { return IsSignedIn() ? player : PlayerId(); });
    side.On(kvoQuor::kClass, "currentQuorDisplayName", [](const NativeValues&) { return IsSignedIn() ? player : ""; });
    side.On(kvoQuor::kClass, "presentSignIn", [](const NativeValues&) {
        Preferences::Set(kSignedIn, player);
        Preferences::Flush();
        SendNotification("KVO_QUOR_SIGN_IN_SUCCEEDED", "");
        return NativeValue();
    });
    // The profile screen closes at once, as there is no profile to change.
    side.On(kvoQuor::kClass, "presentProfile", [](const NativeValues&) {
        SendNotification("KVO_QUOR_PROFILE_SUCCEEDED", "");
        return NativeValue();
    });
    side.On(kvoQuor::kClass, "logoutCurrentUser", [](const NativeValues&) {
        Preferences::Delete(kSignedIn);
        Preferences::Flush();
        return NativeValue();
    });
});

const NativeStandIn::Part kPublisher([](NativeStandIn& side) {
    using namespace KVOSDK;
    side.On(kvoManager::kClass, "didAcceptPolicyControl", false);
    side.On(kvoManager::kClass, "setLimitEventAndDataUsage");
    side.On(kvoManager::kClass, "isInitialized", true);
    side.On(kvoManager::kClass, "checkForInternetConnectionAndAlert",
            [](const NativeValues&) { return Native::Side().Online(); });
    const auto opens = [&side](const std::string Addresses::* page) {
        return [&side, page](const NativeValues&) {
            side.OpenUrl(Addresses::Get().*page);
            return NativeValue();
        };
    };
    side.On(kvoManager::kClass, "showSupport", opens(&Addresses::Support));
    side.On(kvoManager::kClass, "showTerms", opens(&Addresses::Terms));
    side.On(kvoManager::kClass, "showPrivacy", opens(&Addresses::Privacy));
    side.On(kvoManager::kClass, "setUserID");
    side.On(kvoSettings::kClass, "getString", [](const NativeValues& asked) -> NativeValue {
        const bool token = std::get<std::string>(asked.at(0)) == "game_service_token";
        return token && !Addresses::Get().GameToken.empty() ? Addresses::Get().GameToken : asked.at(1);
    });
    side.On("com.ostrivane.vospreygoog.DeepLinkHelper", "clearIntentListener");
    // Does nothing here. On phones, this call closes the dialog that covers the screen until the game can draw.
    side.On("com.ostrivane.vospreygoog.SplashDialog", "Kill");
});
}  // namespace

void SendNotification(const std::string& name, const std::string& argument) {
    Native::Call("com.ostrivane.kvotolmandroid.notifications.NotificationQueueRunner", "post", name, argument);
}
void SignInAs(std::string name) { player = std::move(name); }
void OpenLink(std::string_view link) {
    SendNotification("NOTIFICATION_DEEPLINK_ONDEEPLINKRECEIVED",
                     JsonText::Write({{"deepLinkString", std::string(link)}}));
}
