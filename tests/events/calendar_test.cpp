// Tests the event calendar: with a wrong date on the device, in several time zones, and with invalid lines in the
// table.
#include <gtest/gtest.h>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "engine/base/holds.h"
#include "profile/user_purchases.h"
#include "support/events_of.h"
#include "support/in_zone.h"
#include "support/opened_game.h"

namespace {
struct CalendarTest : testing::Test {
    void SetUp() override { DeviceClock::Hold(kNoon); }
    void TearDown() override {
        HybridConfigDataMapper::Updated = nullptr;
        EndGame();
        DeviceClock::Release();
    }
};

// Remembers each event that was ever in the schedule. No event may change, or disappear before its end.
struct Known {
    void Check(const std::string& when) {
        const auto now = DateTimeExtension::GetCurrentTime();
        const auto listed = *EventScheduleService::Current()->Entries();
        for (const auto& entry : listed) {
            const auto& before = events.emplace(entry.Id, entry).first->second;
            EXPECT_EQ(before.ToString(), entry.ToString()) << when;
            if (entry.Start <= now && now < entry.End)
                groups_that_ran.insert(EventSettings::Of(*EventNumbered(std::stoi(entry.Type))).Group);
        }
        for (const auto& [id, entry] : events)
            EXPECT_TRUE(now > entry.End || Holds(listed, id, &GameEventServerConfig::Id))
                << entry.ToString() << " is gone " << when;
    }
    std::map<int, GameEventServerConfig> events;
    std::set<EventGroup> groups_that_ran;
};

TEST_F(CalendarTest, SchedulesAllEventsEvenIfTheFirstDateWasWrong) {
    constexpr double kDay = 86400;
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 20;
    OpenGame(profile);
    // Days by which the device's date was ahead when the player first opened the game.
    for (const int first : {-20000, 20, 400}) {
        ComeToDay(-first);
        Known known;
        for (int day = 0; day < 56; ++day) {
            known.Check("on day " + std::to_string(day) + " from " + std::to_string(first));
            DeviceClock::Step(TimeSpan::Of(kDay));
            ComeToDay(day + 1 - first);
        }
        EXPECT_EQ(known.groups_that_ran.size(), 5U) << first;
    }
}

TEST_F(CalendarTest, KeepsItsEventsWhenTheTimeZoneChanges) {
    const InZone home("Europe/Berlin");
    DeviceClock::Hold(DateTime::Of(2026, 9, 20, 21));
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 20;
    // The player has begun in winter time. Now it is summer time.
    profile->BaseInformation()->CreationTimestamp = DateTime::Of(2026, 1, 20, 21).Unix();
    OpenGame(profile);
    for (const auto& entry : *EventScheduleService::Current()->Entries())
        EXPECT_LE(ToLocal(entry.Start).Split().hour, 10) << "in the morning, as in saves that don't say when it began";
    Known known;
    int day = 0;
    for (const char* zone : {"Europe/Berlin", "Asia/Tokyo", "America/Los_Angeles", "Pacific/Kiritimati",
                             "Pacific/Pago_Pago", "Europe/Berlin"}) {
        const InZone there(zone);
        SaveAndRestart();
        for (const int last = day + 10; day < last; ++day) {  // Summer time ends during these days.
            known.Check("on day " + std::to_string(day) + " in " + zone);
            DeviceClock::Step(TimeSpan::Of(86400));
            Frame::Step(0.1);
        }
    }
}

TEST_F(CalendarTest, ASeasonDoesNotBeginOnItsLastDayButARunningOneContinues) {
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 20;
    OpenGame(profile);
    ComeToDay(31);
    DeviceClock::Step(TimeSpan::Of(2 * 3600));
    Frame::Step(0.1);
    EXPECT_FALSE(EventOf(EventGroup::Seasonal)) << "she has said goodbye to it";
    ComeToDay(30);
    ASSERT_TRUE(EventOf(EventGroup::Seasonal));
    DeviceClock::Step(TimeSpan::Of(86400));
    SaveAndRestart();
    EXPECT_TRUE(EventOf(EventGroup::Seasonal)) << "who has begun it keeps it to its end";
}

TEST_F(CalendarTest, ListsFewEventsEvenOnTheEarliestAndLatestPossibleDate) {
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 20;
    OpenGame(profile);
    for (const auto date : {DateTime::Min(), DateTime::Max()}) {
        DeviceClock::Hold(date);
        SaveAndRestart();
        EXPECT_LT(EventScheduleService::Current()->Entries()->size(), 50U);
    }
}

TEST_F(CalendarTest, RunsAnEventThatEndsInAHundredYears) {
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 25;
    OpenGame(profile);
    EventScheduleService::Current()->Receive(
        {{7, 0, "ChestRush", kNoon - TimeSpan::Of(3600), DateTime::Of(2126, 5, 1), {}}});
    for (int i = 0; i < 5; ++i) Frame::Step(1);
    EXPECT_TRUE(EventOf(EventGroup::Middle));
}

TEST_F(CalendarTest, LeavesOutEventsWithAnInvalidFirstDayOrInterval) {
    HybridConfigDataMapper::Updated = [](const std::string& path) -> std::unique_ptr<IDataMapper> {
        if (path != "configs/eventsCalendar.data") return nullptr;
        return std::make_unique<JsonStringDataMapper>(
            R"([{"Type": "ChestRush", "FirstDay": 1, "Hours": 9, "AgainAfterDays": 0},
                {"Type": "OrderRush", "FirstDay": -2000000000, "Hours": 9, "AgainAfterDays": 1},
                {"Type": "GnomeRush", "FirstDay": 2, "Hours": 9, "AgainAfterDays": 2000000000}])");
    };
    OpenGame();
    ComeToDay(1);
    ASSERT_TRUE(EventScheduleService::Current()->Entries());
    EXPECT_EQ(EventScheduleService::Current()->Entries()->size(), 1u);
}
}  // namespace
