// The calendar on a device whose clock lay ahead, and with lines that make no sense.
#include <gtest/gtest.h>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "engine/base/holds.h"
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

TEST_F(CalendarTest, GoesOnWhateverDateHerClockShowedAtFirst) {
    constexpr double kDay = 86400;
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 20;
    OpenGame(profile);
    for (const int first : {-20000, 20, 400}) {  // days from now
        ComeToDay(-first);
        std::map<int, GameEventServerConfig> known;
        std::set<EventGroup> come;
        for (int day = 0; day < 56; ++day) {
            const auto now = DateTimeExtension::GetCurrentTime();
            const auto listed = *EventScheduleService::Current()->Entries();
            for (const auto& entry : listed) {
                const auto& before = known.emplace(entry.Id, entry).first->second;
                EXPECT_EQ(before.ToString(), entry.ToString()) << first;
                if (entry.Start <= now && now < entry.End)
                    come.insert(EventSettings::Of(*EventNumbered(std::stoi(entry.Type))).Group);
            }
            for (const auto& [id, entry] : known)
                EXPECT_TRUE(now > entry.End || Holds(listed, id, &GameEventServerConfig::Id))
                    << first << ": " << entry.ToString() << " is gone on day " << day;
            DeviceClock::Step(TimeSpan::Of(kDay));
            ComeToDay(day + 1 - first);
        }
        EXPECT_EQ(come.size(), 5U) << first;
    }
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
