// Of what the player would like to hear while the game is in the background. Features name their timers as they are
// made; one that is gone drops out by itself. live/notifications.h writes the notices when the player leaves.
//
//     LocalNotificationsService::Register(TimerWork, NotifyType::RemoveObstacleComplete);
//     LocalNotificationsService::RegisterLater(NotifyType::FreeEnergyRefreshComplete, 86400 + 43200);
#pragma once
#include <algorithm>
#include <vector>
#include "core/service.h"
#include "core/timer.h"

enum class NotifyType {           // saves know them by number
    MonumentRefreshComplete = 0,  // it has gifts again
    MarketRefreshComplete = 1,
    EnergyRefreshComplete = 2,      // its timer is that of the next point
    FreeEnergyRefreshComplete = 3,  // so many seconds after the day has begun on which the player leaves
    MonumentBuildComplete = 100,
    BuildPieceComplete = 101,
    BuildMineComplete = 102,
    RemoveObstacleComplete = 103,
    DailyTimeout = 201,
    FreeEnergyTimeout = 202,  // counts as the other: when it can't be taken any more
    UnicornPieceBuildComplete = 9000,
    EventEnergyRefreshComplete = 9001,
    FluffyPieceBuildComplete = 9002,
    PhoenixPieceBuildComplete = 9003,
    OrderComplete = 9801,
    ComeBackToGameAfter = 9901  // so many days
};

class LocalNotifications : public Object {
public:
    struct Notifier {
        Handle<ITimerComponent> Timer;
        NotifyType Type;
        int Delay = 0;  // for types that have one
        bool operator==(const Notifier&) const = default;
    };
    void RegisterNotifier(const Notifier& notifier) {
        std::erase_if(notifiers_, [&](const Notifier& known) { return !known.Timer || known == notifier; });
        notifiers_.push_back(notifier);
    }
    std::vector<Notifier> Running() const {  // what there would be to tell, were the game left now
        auto running = notifiers_;
        std::erase_if(running, [](const Notifier& one) { return !one.Timer || !one.Timer->IsTicking(); });
        return running;
    }
    Handle<ITimerComponent> Now() const { return now_.get(); }  // for what counts from the moment at which she leaves

    virtual void ScheduleNotifications() {}  // she leaves
    virtual void CancelNotifications() {}    // she is back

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
