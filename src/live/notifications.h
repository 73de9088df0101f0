// Local notifications: messages that the device shows while the game is in the background. They are scheduled when the
// player leaves the game, from the timers that features have registered (core/local_notifications.h), and canceled when
// the player is back. None is shown within two minutes after the player has left, nor between midnight and 8 o'clock.
//
// The list of notifications is saved with the profile, because timers exist only while their island is played. The
// notifications of other islands stay in the list until their time has passed.
#pragma once
#include "core/local_notifications.h"
#include "profile/saved_part.h"

struct Notification {
    int Id = 0, ChildId = 0;        // `Id`: a NotifyType. `ChildId`: Notifier::Delay.
    DateTime NotifyTime;            // In UTC.
    std::string Scope;              // The island's number, or "G" for all islands.
    std::string Serialize() const;  // For example "101;0;1700000000;0".
    bool Deserialize(std::string_view text);
    friend bool operator==(const Notification&, const Notification&) = default;
};

struct LocalNotificationsSaveComponent : SavedPart<LocalNotificationsSaveComponent> {
    std::vector<Notification> Items;
    void Describe(Members& m) override { m("Items", Items); }
};

class LocalNotificationsManager : public LocalNotifications {
public:
    LocalNotificationsManager();
    void ScheduleNotifications() override;
    // Cancels all scheduled notifications, also those of an earlier run.
    void CancelNotifications() override;

    // For tests on a device. The saved list doesn't change.
    void DebugSchedule();     // Schedules the current notifications, 5 seconds apart.
    void DebugScheduleAll();  // Schedules one notification of each type, the first in a minute.

    // Updates the list with the notifiers whose timers are running, and removes outdated notifications.
    static void Refresh(std::vector<Notification>& list, std::vector<Notifier> running);
    // Returns the next time, from `local` on, at which notifications are allowed. In UTC.
    static DateTime CorrectTime(DateTime local);

private:
    // Cancels all scheduled notifications, and schedules those of `list`.
    void ScheduleOnDevice(const std::vector<Notification>& list);
};
