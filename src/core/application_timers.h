// Since when the player plays without a break, and how long the game was in the background. On the device's clock: it
// only decides what is shown, never what is won.
#pragma once
#include <optional>
#include "core/entity.h"
#include "engine/app/application.h"
#include "engine/system/time.h"

class ApplicationTimersComponent : public Component<ApplicationTimersComponent> {
public:
    enum Stamp { SESSION_TIME, BACKGROUND_TIME };  // when play began or went on; when the game was last put away

    std::optional<DateTime> GetTime(Stamp stamp) const { return stamps_[stamp]; }
    std::int64_t GetTotalSeconds(Stamp stamp) const;  // between then and now; 0 for one that never came
    bool HasPassed(Stamp stamp, int seconds) const;   // false for one that never came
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
