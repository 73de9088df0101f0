// Notices on the device while the game is in the background: what features registered (core/local_notifications.h)
// becomes a list of dated texts when the player leaves, and all of it is taken back when she returns. Nothing comes
// within two minutes, nor between midnight and eight.
//
// Those of other islands stay in the list, which is kept with the profile, until their time has come.
#pragma once
#include "core/local_notifications.h"
#include "profile/saved_part.h"

struct Notification {
    int Id = 0, ChildId = 0;        // its NotifyType, and the Delay of that
    DateTime NotifyTime;            // UTC
    std::string Scope;              // the island's number, or "G": the whole game
    std::string Serialize() const;  // "101;0;1700000000;0"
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
    void CancelNotifications() override;  // also those of an earlier run

    // To look at them on a device; what is kept stays as it is.
    void DebugSchedule();     // what it would tell now, one every five seconds
    void DebugScheduleAll();  // one of each type, from a minute on

    static void Refresh(std::vector<Notification>& list, std::vector<Notifier> running);
    static DateTime CorrectTime(DateTime local);  // when she may hear of it, in UTC

private:
    void ScheduleOnDevice(const std::vector<Notification>& list);  // in place of those that it has
};
