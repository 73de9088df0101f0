// Video ads that reward the player, played by monetization/ad_player.h. No ads are offered if the device can't play
// any, or before the player reaches the level ConstantsDataManager::StartLevelAD.
#pragma once
#include "core/service.h"
#include "engine/base/later.h"

struct AdPlace {
    static constexpr std::string_view EnergyShop = "energy_shop", EnergyShopOfEvents = "energy_shop_event",
                                      FlyingReward = "flying_reward", SpeedUp = "speed_up";
    // Returns EnergyShopOfEvents on event islands, otherwise EnergyShop.
    static std::string_view EnergyShopHere();
};

class IAds : public Object {
public:
    virtual bool IsAvailable(std::string_view place) = 0;
    // Shows a video ad. Always calls `on_closed`, and then `on_rewarded` if the player has watched the video to its
    // end. If no video can be shown, Play() tells the player why; callers don't have to.
    virtual void Play(std::string_view place, Later<> on_rewarded, Later<> on_closed) = 0;
    // True from Play() until the reward has arrived, or until the player no longer waits for it.
    virtual bool IsPlaying() const { return false; }
    // Call when the player may have changed their consent to personalised ads (kvoManager::didAcceptPolicyControl).
    virtual void SetConsent() {}
    // Tells the ad service the player's level and purchases. Call when they may have changed.
    virtual void SetPlayer() {}
};
class AdsService : public QvService<IAds> {
public:
    static bool IsLocked();  // True if the player's level is too low for ads.
    static bool IsAvailable(std::string_view place) {
        const auto ads = Current();
        return ads && !IsLocked() && ads->IsAvailable(place);
    }
};
