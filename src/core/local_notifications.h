// Collects the notifications that the device shows while the game is in the background. Features register their timers
// when they create them; a timer that no longer exists is removed automatically. When the player leaves the game,
// live/notifications.h schedules the notifications.
//
//     LocalNotificationsService::Register(TimerWork, NotifyType::RemoveObstacleComplete);
//     LocalNotificationsService::RegisterLater(NotifyType::FreeEnergyRefreshComplete, 86400 + 43200);
#pragma once
#include <algorithm>
#include <vector>
#include "core/service.h"
#include "core/timer.h"

enum class NotifyType {           // Saves use these numbers.
    MonumentRefreshComplete = 0,  // A wonder has gifts again.
    MarketRefreshComplete = 1,
    // Energy is full. Registered with the timer of the next point of energy; live/notifications.cpp adds the time for
    // the other points.
    EnergyRefreshComplete = 2,
    // The energy shop offers free energy again. Delay: when the offer begins, in seconds since the beginning of the day
    // on which the player leaves the game.
    FreeEnergyRefreshComplete = 3,
    MonumentBuildComplete = 100,
    BuildPieceComplete = 101,
    BuildMineComplete = 102,
    RemoveObstacleComplete = 103,
    DailyTimeout = 201,
    // The offer of free energy will soon end. Delay: when it ends, counted as for FreeEnergyRefreshComplete.
    FreeEnergyTimeout = 202,
    UnicornPieceBuildComplete = 9000,
    EventEnergyRefreshComplete = 9001,
    FluffyPieceBuildComplete = 9002,
    PhoenixPieceBuildComplete = 9003,
    OrderComplete = 9801,
    ComeBackToGameAfter = 9901  // Delay: in days.
};

class LocalNotifications : public Object {
public:
    struct Notifier {
        Handle<ITimerComponent> Timer;
        NotifyType Type;
        int Delay = 0;  // Only for some types, see NotifyType.
        bool operator==(const Notifier&) const = default;
    };
    void RegisterNotifier(const Notifier& notifier) {
        std::erase_if(notifiers_, [&](const Notifier& known) { return !known.Timer || known == notifier; });
        notifiers_.push_back(notifier);
    }
    // The notifiers whose timers are running.
    std::vector<Notifier> Running() const {
        auto running = notifiers_;
        std::erase_if(running, [](const Notifier& one) { return !one.Timer || !one.Timer->IsTicking(); });
        return running;
    }
    // A timer whose end is always the current time. Used for notifications that come a fixed time after the player has
    // left the game.
    Handle<ITimerComponent> Now() const { return now_.get(); }

    virtual void ScheduleNotifications() {}  // Call when the player leaves the game.
    virtual void CancelNotifications() {}    // Call when the player is back.

private:
    std::vector<Notifier> notifiers_;
    std::shared_ptr<NowTimer> now_ = New<NowTimer>();
};

class LocalNotificationsService : public QvService<LocalNotifications> {
public:
    static void Register(Handle<TimerComponent> timer, NotifyType type) {
        if (const auto all = Current(); all && timer) all->RegisterNotifier({timer.Get(), type});
    }
    static void RegisterLater(NotifyType type, int delay) {
        if (const auto all = Current()) all->RegisterNotifier({all->Now(), type, delay});
    }
};
