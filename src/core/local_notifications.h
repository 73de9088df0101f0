// Of which timers the player would like to hear while the game is closed. Features name theirs as they are made; one
// that is gone drops out by itself. Nobody writes these notices yet.
#pragma once
#include <algorithm>
#include <vector>
#include "core/service.h"
#include "core/timer.h"

enum class NotifyType {
    BuildPieceComplete,
    BuildMineComplete,
    MonumentBuildComplete,
    MonumentRefreshComplete,  // it has gifts again
    RemoveObstacleComplete
};

class LocalNotifications : public Object {
public:
    struct Notifier {
        Handle<TimerComponent> Timer;
        NotifyType Type;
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

private:
    std::vector<Notifier> notifiers_;
};

class LocalNotificationsService : public QvService<LocalNotifications> {
public:
    static void Register(Handle<TimerComponent> timer, NotifyType type) {
        if (const auto all = Current()) all->RegisterNotifier({timer, type});
    }
};
