// Videos that pay whoever watches them. They are built far above (monetization/); while nobody plays any, none is
// offered, and none before the player has the level for them.
#pragma once
#include "core/service.h"
#include "engine/base/later.h"

struct AdPlace {
    static constexpr std::string_view EnergyShop = "energy_shop", EnergyShopOfEvents = "energy_shop_event",
                                      FlyingReward = "flying_reward", SpeedUp = "speed_up";
    static std::string_view EnergyShopHere();  // islands of events have one of their own
};

class IAds : public Object {
public:
    virtual bool IsAvailable(std::string_view place) = 0;
    // on_closed comes in any case, and then on_rewarded if the video was watched to its end. If none could be shown,
    // she is told why, once: callers don't.
    virtual void Play(std::string_view place, Later<> on_rewarded, Later<> on_closed) = 0;
    virtual void SetConsent() {}  // the player's answer may have changed: ask kvoManager::didAcceptPolicyControl
    virtual void SetPlayer() {}   // her level, or what she has paid for, may have changed
};
class AdsService : public QvService<IAds> {
public:
    static bool IsLocked();  // by her level
    static bool IsAvailable(std::string_view place) {
        const auto ads = Current();
        return ads && !IsLocked() && ads->IsAvailable(place);
    }
};
