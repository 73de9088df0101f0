#include "quests/daily_reward.h"
#include <gtest/gtest.h>

TEST(DailyReward, LastsUntilMidnightButAnHourAtLeast) {
    const auto end = [](int hour, int minute) {
        return DailyRewardDataManager::StartOfDay(DateTime::Of(2026, 5, 1, hour, minute)) + TimeSpan::Of(86400);
    };
    EXPECT_EQ(end(10, 0), DateTime::Of(2026, 5, 2));
    EXPECT_EQ(end(23, 30), DateTime::Of(2026, 5, 2, 0, 30));
}
TEST(DailyReward, BeginsAgainAfterItsLastDay) {
    const auto made = New<DailyRewardDataManager>();
    auto& daily = *made;
    daily.Defs.resize(2);
    daily.ClaimCurrentDay();
    EXPECT_EQ(daily.Day, 1);
    daily.ClaimCurrentDay();
    EXPECT_EQ(daily.Day, 0);
    EXPECT_TRUE(daily.IsActivated);
    DailyRewardSaveItem save;
    ASSERT_TRUE(save.Deserialize("0;3;1766484000"));
    EXPECT_FALSE(save.IsActivated);
    EXPECT_EQ(save.Serialize(), "0;3;1766484000");
    EXPECT_FALSE(save.Deserialize("1;x;2"));
}
