#include "core/timer.h"
#include <gtest/gtest.h>
#include "core/localization.h"
#include "core/secured_time.h"
#include "engine/scene/frame.h"
#include "support/storage.h"

namespace {

class Owner : public Component<Owner, ECSEntity> {};

struct TimerTest : testing::Test {
    std::shared_ptr<Owner> owner = New<Owner>();
    TimerComponent* timer = nullptr;
    std::string told;

    void SetUp() override {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        timer = owner->Add<TimerComponent>();
        timer->Delay = 10;
        timer->OnStart.Connect(Always{[this] { told += "start "; }});
        timer->OnTimeChanged.Connect(Always{[this] { told += "time "; }});
        timer->OnStop.Connect(Always{[this] { told += "stop "; }});
        timer->OnComplete.Connect(Always{[this] { told += "complete "; }});
    }
    void TearDown() override { DeviceClock::Release(); }
    void Pass(double seconds) {
        DeviceClock::Step(TimeSpan::Of(seconds));
        Frame::Step(seconds);
    }
};

TEST_F(TimerTest, NotifiesEverySecondAndAtTheEnd) {
    timer->Start();
    for (double step : {0.5, 0.4, 0.1, 0.9}) Pass(step);
    EXPECT_EQ(told, "start time time ");
    Pass(100);
    EXPECT_EQ(told, "start time time time complete ");
    Pass(1);
    EXPECT_EQ(told, "start time time time complete ");
}

TEST_F(TimerTest, TimersThatEndInTheSameFrameCompleteInOrder) {
    // All timers end in one long frame. They must complete in the order of their end times: `earlier` after 3 and 6
    // seconds, although it counts in local time, then `timer` after 10.
    const auto other = New<Owner>();
    auto* earlier = other->Add<TimerComponent>();
    earlier->UseUTC = false;
    earlier->Delay = 3;
    earlier->OnComplete.Connect(Always{[this, earlier] {
        told += "earlier ";
        if (earlier->Delay == 3) earlier->ForceUpdateDelay(6), earlier->Start(earlier->StartTime);
    }});
    timer->Start();
    earlier->Start();
    Pass(100);
    EXPECT_EQ(told, "start time earlier earlier complete ");
}

TEST_F(TimerTest, DoesntCompleteByItselfIfAListenerCompletedOrResetIt) {
    const auto end_it = New<Owner>();
    timer->OnTimeChanged.Connect(end_it.get(), [this] {
        if (timer->GetProgress() >= 1) timer->Complete();
    });
    timer->Start();
    Pass(10);
    EXPECT_EQ(told, "start time stop complete ");
    told.clear();
    timer->OnTimeChanged.Disconnect(end_it.get());
    timer->OnTimeChanged.Connect(end_it.get(), [this] {
        if (timer->GetProgress() >= 1) timer->Reset();
    });
    timer->Start();
    Pass(11);
    EXPECT_EQ(told, "start time ") << "it was begun anew";
}

TEST_F(TimerTest, CompletesOnlyAfterItIsUnpaused) {
    timer->Init(DateTimeExtension::ConvertToUnixTime(DateTimeExtension::GetCurrentTime()) - 20);
    Pass(1);
    EXPECT_EQ(told, "");
    EXPECT_TRUE(timer->IsComplete());
    timer->IsPaused = false;
    Pass(0);
    EXPECT_EQ(told, "time complete ");
    timer->Start();
    timer->Complete();
    EXPECT_EQ(told, "time complete start stop complete ");
}

// The start time was saved while the device's clock was a month ahead.
TEST_F(TimerTest, AStartTimeInTheFutureBecomesNow) {
    const std::int64_t now = DeviceClock::Unix();
    timer->Start(now + 30 * 86400);
    EXPECT_EQ(timer->StartTimeLong(), now);
    timer->Init(now - 5);
    EXPECT_EQ(timer->StartTimeLong(), now - 5);
}

TEST_F(TimerTest, MovesItsEndGraduallyWhenTimeIsSubtracted) {
    timer->Delay = 60;
    timer->Start();
    const DateTime start = timer->StartTime;
    timer->Subtract(100, 1);
    EXPECT_EQ((start - timer->StartTime).Seconds(), 60);
    Pass(61);  // The timer is paused while CompleteTime slides to the new end.
    EXPECT_TRUE(timer->IsStarted);
    EXPECT_EQ(told, "start time ");
    Pass(1);
    EXPECT_EQ(timer->CompleteTime, start);
    EXPECT_FALSE(timer->IsPaused);
    Pass(1);
    EXPECT_FALSE(timer->IsStarted);
}

TEST(GameTimeTest, FormatsDurations) {
    const TimeSpan day = TimeSpan::Of(86400);
    const struct {
        TimeSpan time;
        DateTimeExtension::Look look;
        const char* text;
    } cases[] = {
        {TimeSpan::Of(65.4), {}, "01:05"},
        {TimeSpan::Of(59.6), {}, "01:00"},
        {TimeSpan::Of(-10), {}, "00:00"},
        {TimeSpan::Of(3 * 3600 + 2 * 60 + 7), {}, "3:02:07"},
        {TimeSpan::Of(27 * 3600 + 4 * 60), {.days = true}, "1:03:04"},
        {TimeSpan::Of(2 * 86400 + 5 * 3600 + 7 * 60), {.days = true, .two_numbers = true}, "2:05"},
        {day + day + TimeSpan::Of(5 * 3600), {}, "53:00:00"},
        {TimeSpan::Of(3700), {.seconds = false}, "1:01"},
    };
    for (auto& c : cases) {
        auto look = c.look;
        look.format = "{1}";
        EXPECT_EQ(DateTimeExtension::TimeFormat(c.time, look), c.text);
    }
}

struct ClockTest : Storage {
    ClockTest() { DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12)); }
    ~ClockTest() override { DeviceClock::Release(); }
};
class Server : public IServerTimeProvider {
public:
    explicit Server(std::optional<std::int64_t> time) : time(time) {}
    void GetServerTime(Later<bool, std::int64_t> on_done) override { on_done(time.has_value(), time.value_or(0)); }
    std::optional<std::int64_t> time;
};

TEST_F(ClockTest, ContinuesFromTheServersTime) {
    const std::int64_t server_time = DateTime::Of(2030, 1, 1).Unix();
    auto clock = New<SecuredTimeManager>();
    EXPECT_FALSE(clock->IsSyncedWithServer());
    int answers = 0;
    clock->SyncWithServer(Always{[&](bool ok) { answers += ok ? 1 : 100; }});
    EXPECT_EQ(clock->State(), SecuredTimeManager::SyncState::SyncFailed);
    clock->AddServerTimeProvider(New<Server>(std::nullopt)).AddServerTimeProvider(New<Server>(server_time));
    clock->SyncWithServer(Always{[&](bool ok) { answers += ok ? 1 : 100; }});
    EXPECT_EQ(answers, 101);
    DeviceClock::Step(TimeSpan::Of(90));
    EXPECT_EQ(clock->UtcNow().Unix(), server_time + 90);
    SecuredTimeService::SetManager(clock);
    EXPECT_EQ(DateTimeExtension::GetCurrentTime().Unix(), server_time + 90);
    const auto steps = DateTimeExtension::CountOfStepsPassedWhenAppWasInBackground(server_time - 160, 100);
    EXPECT_EQ(steps.count, 2);
    EXPECT_EQ(steps.last.Unix(), server_time + 40);
}

TEST_F(ClockTest, UsesTheSavedTimeOnlyIfTheDeviceClockWasntChanged) {
    auto first = New<SecuredTimeManager>();
    first->AddServerTimeProvider(New<Server>(DateTime::Of(2030, 1, 1).Unix()));
    first->SyncWithServer({});
    DeviceClock::Step(TimeSpan::Of(1000));
    EXPECT_TRUE(New<SecuredTimeManager>()->IsSyncedWithServer());
    // If the player has changed the device's clock by up to 60 seconds, the saved time is still valid.
    Preferences::Set("SecuredTime_LocalTime", std::to_string(DeviceClock::Unix() - 1060));
    EXPECT_TRUE(New<SecuredTimeManager>()->IsSyncedWithServer());
    Preferences::Set("SecuredTime_LocalTime", std::to_string(DeviceClock::Unix() - 1061));
    EXPECT_FALSE(New<SecuredTimeManager>()->IsSyncedWithServer());
    EXPECT_FALSE(Preferences::Has("SecuredTime_ServerTime"));
}

TEST_F(ClockTest, UsesTheDeviceClockIfThereIsNoServer) {
    auto clock = New<SecuredTimeManager>();
    clock->UseDeviceClock();
    EXPECT_TRUE(clock->IsSyncedWithServer());
    EXPECT_EQ(clock->UtcNow().Unix(), DeviceClock::Unix());
    EXPECT_FALSE(New<SecuredTimeManager>()->IsSyncedWithServer()) << "a start with a server asks it";
}

}  // namespace
