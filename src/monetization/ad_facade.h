// Rewarded videos on the device. What becomes of one is told by notices: AD_REWARDED, AD_CLOSED and AD_FAILED,
// which says why: "524 no video for this place".
#pragma once
#include "bridge/facades.h"

namespace KVOSDK {
struct kvoRewardedVideo : Facade<kvoRewardedVideo> {
    static constexpr auto kClass = "com.candlewren.RewardedVideo";
    static void setConsent(bool accepted) { Call("setConsent", accepted); }  // the first time before all else
    static void initialize() { Call("initialize"); }
    // Since when she plays, in Unix seconds; how often she has paid, and whether she did lately.
    static void setPlayer(int level, std::int64_t since, int purchases, bool pays) {
        Call("setPlayer", level, since, purchases, pays);
    }
    static bool isReady(const std::string& placement) { return Call<bool>("isReady", placement); }
    static void show(const std::string& placement) { Call("show", placement); }
};
}  // namespace KVOSDK
