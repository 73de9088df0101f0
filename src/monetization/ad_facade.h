// The device's service for rewarded video ads. It reports each ad by notifications: AD_OPENED, AD_REWARDED, AD_CLOSED,
// and AD_FAILED with the reason, for example "524 no video for this place".
#pragma once
#include "bridge/facades.h"

namespace KVOSDK {
struct kvoRewardedVideo : Facade<kvoRewardedVideo> {
    static constexpr auto kClass = "com.candlewren.RewardedVideo";
    // Tells the service whether the player accepts targeted ads. Call before initialize(), and again after each change.
    static void setConsent(bool accepted) { Call("setConsent", accepted); }
    static void initialize() { Call("initialize"); }
    // `since`: when the player began to play, in Unix seconds. `purchases`: how many they have made. `pays`: true if
    // they bought something lately.
    static void setPlayer(int level, std::int64_t since, int purchases, bool pays) {
        Call("setPlayer", level, since, purchases, pays);
    }
    static bool isReady(const std::string& placement) { return Call<bool>("isReady", placement); }
    static void show(const std::string& placement) { Call("show", placement); }
};
}  // namespace KVOSDK
