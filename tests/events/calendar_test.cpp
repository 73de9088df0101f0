// The calendar on a device whose clock lay ahead, and with lines that make no sense.
#include <gtest/gtest.h>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "profile/user_purchases.h"
#include "support/events_of.h"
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

TEST_F(CalendarTest, BeginsTodayForWhoFirstPlayedInTheFuture) {
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 20;
    profile->BaseInformation()->CreationTimestamp = (kNoon + TimeSpan::Of(400 * 86400.0)).Unix();
    OpenGame(profile);
    EXPECT_EQ(Saved<BaseInformationSaveComponent>()->CreationTimestamp, kNoon.Unix());
    EndSuddenly();
    DeviceClock::Step(TimeSpan::Of(3 * 86400.0));
    for (int i = 0; i < 70; ++i) Frame::Step(1);
    EXPECT_TRUE(EventOf(EventGroup::Middle)) << "the first rush";
}

TEST_F(CalendarTest, AnEventMayEndInAHundredYears) {
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 25;
    OpenGame(profile);
    EventScheduleService::Current()->Receive(
        {{7, 0, "ChestRush", kNoon - TimeSpan::Of(3600), DateTime::Of(2126, 5, 1), {}}});
    for (int i = 0; i < 5; ++i) Frame::Step(1);
    EXPECT_TRUE(EventOf(EventGroup::Middle));
}

TEST_F(CalendarTest, LeavesOutLinesThatWouldNeverEnd) {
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
