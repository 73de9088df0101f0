#include "live/notifications.h"
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/first_board.h"
#include "bridge/facades.h"
#include "bridge/message_pump.h"
#include "core/event_games.h"
#include "core/secured_time.h"
#include "economy/energy.h"
#include "engine/scene/frame.h"
#include "engine/system/native_stand_in.h"
#include "profile/fresh_profile.h"
#include "profile/profile_manager.h"
#include "quests/quests_data_manager.h"
#include "support/events_of.h"
#include "support/in_zone.h"
#include "support/opened_game.h"

namespace {
struct Notices : testing::Test {
    Notices() { DeviceClock::Hold(ToUtc(DateTime::Of(2027, 3, 2, 21, 0))); }
    ~Notices() override { DeviceClock::Release(); }
    static DateTime Evening(int hour, int minute, int second = 0) {
        return DateTime::Of(2027, 3, 2, hour, minute, second);
    }
};
struct Work : ITimerComponent, Object {
    explicit Work(DateTime end, bool ticks = true) : end(end), ticks(ticks) {}
    DateTime GetStartTime() const override { return end - TimeSpan::Of(60); }
    DateTime GetCompleteTime() const override { return end; }
    bool IsTicking() const override { return ticks; }
    bool IsUtc() const override { return false; }
    DateTime end;
    bool ticks;
};
}  // namespace

TEST_F(Notices, DontComeAtNightOrRightAfterThePlayerHasLeft) {
    const std::pair<DateTime, DateTime> cases[] = {{Evening(21, 0, 30), Evening(21, 2)},
                                                   {Evening(23, 59), Evening(23, 59)},
                                                   {DateTime::Of(2027, 3, 3, 0, 0, 1), DateTime::Of(2027, 3, 3, 8)},
                                                   {DateTime::Of(2027, 3, 3, 7, 59, 59), DateTime::Of(2027, 3, 3, 8)},
                                                   {DateTime::Of(2027, 3, 3, 8, 1), DateTime::Of(2027, 3, 3, 8, 1)}};
    for (const auto& [due, scheduled] : cases)
        EXPECT_EQ(ToLocal(LocalNotificationsManager::CorrectTime(due)), scheduled) << due.Sortable();
}

TEST_F(Notices, OfOtherIslandsStayInTheListWhenItIsRefreshed) {
    const auto first = New<Work>(Evening(22, 0)), second = New<Work>(Evening(23, 0));
    const DateTime later = ToUtc(Evening(23, 30));
    std::vector<Notification> list{
        {101, 0, later, "1"}, {101, 0, later, "-1"}, {1, 0, later, "G"}, {101, 0, DeviceClock::UtcNow(), "2"}};
    LocalNotificationsManager::Refresh(list, {{first.get(), NotifyType::OrderComplete},
                                              {second.get(), NotifyType::OrderComplete},
                                              {first.get(), NotifyType::BuildPieceComplete},
                                              {second.get(), NotifyType::BuildPieceComplete},
                                              {first.get(), NotifyType::FreeEnergyRefreshComplete, 20 * 3600},
                                              {first.get(), NotifyType::FreeEnergyRefreshComplete, 44 * 3600}});
    const std::vector<Notification> expected{{101, 0, later, "1"},
                                             // This notification comes only for the dish that is ready first.
                                             {9801, 0, ToUtc(Evening(22, 0)), "-1"},
                                             {101, 0, ToUtc(Evening(22, 0)), "-1"},
                                             {101, 0, ToUtc(Evening(23, 0)), "-1"},
                                             {3, 44 * 3600, ToUtc(DateTime::Of(2027, 3, 3, 20)), "G"}};
    EXPECT_EQ(list, expected);
    Notification read;
    for (const auto& one : list) {
        EXPECT_TRUE(read.Deserialize(one.Serialize()));
        EXPECT_EQ(read, one);
    }
    EXPECT_FALSE(read.Deserialize("101;0;x;1"));
}

TEST_F(Notices, AreDroppedIfTheirEventIslandIsGoneByThen) {
    DeviceClock::Hold(kNoon);
    OpenGame();
    const Notification soon{101, 0, DeviceClock::UtcNow() + TimeSpan::Of(3600), "1"};
    std::vector<Notification> list{soon};
    LocalNotificationsManager::Refresh(list, {});
    EXPECT_TRUE(list.empty()) << "there is none";
    SetBalance("Level", 18);
    ComeToDay(7);
    const auto island = EventOf(EventGroup::Long);
    ASSERT_TRUE(island);
    const std::string number = std::to_string(GameFieldNames::GetFieldNameIndex(island->Settings.FieldName));
    list = {{101, 0, soon.NotifyTime, number}, {101, 0, island->EndTime + TimeSpan::Of(1), number}};
    LocalNotificationsManager::Refresh(list, {});
    ASSERT_EQ(list.size(), 1U);
    EXPECT_EQ(list[0].NotifyTime, soon.NotifyTime);

    ReloadScene(std::string(island->Settings.FieldName));
    while (IsGameOpen()) Frame::Step(0.02);
    RunUntilOpen();
    const auto end = ToLocal(EventOf(EventGroup::Long)->EndTime);
    const auto before = New<Work>(end - TimeSpan::Of(3600)), after = New<Work>(end + TimeSpan::Of(3600));
    LocalNotificationsManager::Refresh(
        list, {{before.get(), NotifyType::BuildPieceComplete}, {after.get(), NotifyType::BuildPieceComplete}});
    EXPECT_EQ(list.size(), 1U) << "from there, too";
}

TEST_F(Notices, AboutFullEnergyUseTheCurrentRefillTime) {
    OpenGame();
    EventGamesService::Current()->Rules.EnergyTimeCut = 0.25F;
    CurrencyHelper::Spend({"Energy", 11});
    const auto energy = BoardPart<EnergyComponent>();
    std::vector<Notification> list;
    LocalNotificationsManager::Refresh(list, {{energy->Timer.Get(), NotifyType::EnergyRefreshComplete}});
    const int missing = CurrencyHelper::Balance("EnergyLimit") - CurrencyHelper::Balance("Energy");
    ASSERT_EQ(list.size(), 1U);
    EXPECT_EQ((list[0].NotifyTime - DeviceClock::UtcNow()).WholeSeconds(), missing * energy->RefillDelay());
}

TEST_F(Notices, InvitePlayersBackAfterDaysEvenIfTheDeviceDateIsWrong) {
    const auto clock = New<SecuredTimeManager>();
    clock->UseDeviceClock();
    SecuredTimeService::SetManager(clock);
    DeviceClock::Hold(ToUtc(DateTime::Of(2027, 1, 30, 12)));
    std::vector<Notification> list;
    LocalNotificationsManager::Refresh(list, New<LocalNotificationsManager>()->Running());
    SecuredTimeService::SetManager(nullptr);
    ASSERT_EQ(list.size(), 6U);
    EXPECT_EQ(ToLocal(list[0].NotifyTime), DateTime::Of(2027, 1, 31, 12));
}

// The notification about the daily tasks says that few of them are left and that the day ends soon: both must be true.
TEST_F(Notices, AboutDailyTasksComeOnlyIfFewAreLeftAndTheDayEndsSoon) {
    const InZone america("EST5");
    DeviceClock::Hold(ToUtc(Evening(10, 0)));
    OpenGame();
    const auto quests = GameData<QuestsDataManager>();
    quests->StartNewDailyQuest();
    // Returns true if this notification is scheduled when the player leaves now.
    const auto scheduled = [] {
        LocalNotificationsService::Current()->ScheduleNotifications();
        const auto& all = Saved<LocalNotificationsSaveComponent>()->Items;
        return std::ranges::count(all, static_cast<int>(NotifyType::DailyTimeout), &Notification::Id) > 0;
    };
    // For 0, 1, 2 ... completed tasks: '!' if the notification is scheduled, else '-'.
    std::string after;
    for (const auto& task : quests->DailyQuest()->ActiveTasks()) {
        after += scheduled() ? '!' : '-';
        task->State = QuestState::Completed;
    }
    EXPECT_EQ(after, "----!!");
    EXPECT_FALSE(scheduled()) << "nothing is left";
    quests->DailyQuest()->ActiveTasks().back()->State = QuestState::InProgress;
    EXPECT_TRUE(scheduled());
    DeviceClock::Step(TimeSpan::Of(14.5 * 3600));
    EXPECT_FALSE(scheduled()) << "she would hear of it at eight, and the list ends at one";
}

struct ShownNotices : Notices {
    ShownNotices() {
        const auto desktop = std::make_shared<NativeStandIn>();
        desktop->notice = [&](auto& title, auto&) { shown.push_back(title); };
        Native::Use(desktop);
        KVOSDK::TolmMessageHandler::Create();
    }
    ~ShownNotices() override {
        Scene::Clear();
        Native::Use(nullptr);
    }
    // Lets time pass, and returns the number of notifications shown so far.
    std::size_t After(double seconds) const {
        DeviceClock::Step(TimeSpan::Of(seconds));
        for (int i = 0; i < 3; ++i) Frame::Step(0.1);
        return shown.size();
    }
    std::vector<std::string> shown;
};

TEST_F(ShownNotices, CanBePreviewedByDevelopers) {
    const auto profile = DefaultProfileBuilder::Create();
    ProfileService::SetManager(New<ProfileManager>(nullptr, profile));
    const Notification kept{101, 0, ToUtc(Evening(23, 0)), "1"};
    profile->GetComponent<LocalNotificationsSaveComponent>()->Items = {kept};
    const auto manager = New<LocalNotificationsManager>();
    manager->DebugSchedule();
    EXPECT_EQ(After(6), 1U);
    EXPECT_EQ(After(30), 7U) << "that one, and six that ask her to come back";
    manager->DebugScheduleAll();
    EXPECT_EQ(After(59), 7U);
    EXPECT_EQ(After(80), 23U) << "of all sixteen types";
    EXPECT_EQ(profile->GetComponent<LocalNotificationsSaveComponent>()->Items, std::vector{kept});
}

TEST_F(ShownNotices, AppearWhileTheGameIsClosedUntilItStartsAgain) {
    ProfileService::SetManager(New<ProfileManager>(nullptr, DefaultProfileBuilder::Create()));
    New<LocalNotificationsManager>()->ScheduleNotifications();
    ObjectDeleter::EndFrame();
    EXPECT_EQ(After(1.5 * 86'400), 1U) << "come back";
    New<LocalNotificationsManager>()->CancelNotifications();
    EXPECT_EQ(After(30 * 86'400), 1U) << "she did";
}

TEST_F(ShownNotices, DontStopTheGameIfTheDeviceRejectsThem) {
    using Device = KVOSDK::kvoLocalNotificationManager;
    const auto device = std::make_shared<NativeStandIn>();
    std::vector<std::int64_t> there;
    device->On(Device::kClass, "scheduleNotification", [&](const NativeValues& notice) {
        if (notice.at(3) == NativeValue(std::int64_t{1})) throw NativeError("too many");
        there.push_back(std::get<std::int64_t>(notice.at(3)));
        return notice.at(3);
    });
    device->On(Device::kClass, "cancelNotification", [&](const NativeValues& id) {
        if (id.at(0) == NativeValue(std::int64_t{2})) throw NativeError("not now");
        std::erase(there, std::get<std::int64_t>(id.at(0)));
        return NativeValue();
    });
    Native::Use(device);
    ProfileService::SetManager(New<ProfileManager>(nullptr, DefaultProfileBuilder::Create()));
    const auto manager = New<LocalNotificationsManager>();
    manager->ScheduleNotifications();
    EXPECT_EQ(there, (std::vector<std::int64_t>{0, 2, 3, 4, 5}));
    manager->CancelNotifications();
    EXPECT_EQ(there, (std::vector<std::int64_t>{2}));
}

TEST_F(ShownNotices, AppearAtTheirTimeUnlessCancelled) {
    using Device = KVOSDK::kvoLocalNotificationManager;
    const auto in = [](int seconds) { return (DeviceClock::Unix() + seconds) * 1000; };
    Device::scheduleNotification("built", "", 0, 0, in(60), true);
    Device::cancelNotification(Device::scheduleNotification("never", "", 0, 1, in(60), true));
    EXPECT_EQ(After(0), 0U);
    After(61);
    EXPECT_EQ(shown, std::vector<std::string>{"built"});
}
