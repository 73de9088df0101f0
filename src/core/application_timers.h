// Remembers when the game last went to the background, and when it last came back. The times come from the device's
// clock, which the player can change. So use them only for display, never for rewards.
#pragma once
#include <optional>
#include "core/entity.h"
#include "engine/app/application.h"
#include "engine/system/time.h"

class ApplicationTimersComponent : public Component<ApplicationTimersComponent> {
public:
    // SESSION_TIME: when the board was loaded, or when the game last came back from the background.
    // BACKGROUND_TIME: when the game last went to the background.
    enum Stamp { SESSION_TIME, BACKGROUND_TIME };

    std::optional<DateTime> GetTime(Stamp stamp) const { return stamps_[stamp]; }
    std::int64_t GetTotalSeconds(Stamp stamp) const;  // Seconds since `stamp` was set, 0 if never.
    bool HasPassed(Stamp stamp, int seconds) const;   // True if `seconds` have passed since `stamp` was set.
    void OnApplicationPause(bool paused) {
        stamps_[paused ? BACKGROUND_TIME : SESSION_TIME] = DeviceClock::UtcNow() - TimeSpan::Of(Application::slept);
    }
    void OnRegisterEntity(ECSEntity&) override { stamps_[SESSION_TIME] = DeviceClock::UtcNow(); }

private:
    std::optional<DateTime> stamps_[2];
};

inline std::int64_t ApplicationTimersComponent::GetTotalSeconds(Stamp stamp) const {
    if (!stamps_[stamp]) return 0;
    const std::int64_t passed = (DeviceClock::UtcNow() - *stamps_[stamp]).WholeSeconds();
    return passed < 0 ? -passed : passed;
}
inline bool ApplicationTimersComponent::HasPassed(Stamp stamp, int seconds) const {
    return stamps_[stamp] && DeviceClock::UtcNow() - *stamps_[stamp] >= TimeSpan::Of(seconds);
}
