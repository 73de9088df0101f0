#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "events/event_schedule.h"

namespace {
tl::expected<GameEventServerConfigs, std::string> Read(const char* json) {
    return ParseEventSchedule(*JsonText::Parse(json));
}

TEST(EventScheduleTest, ReadsAllEventsInTheOrderOfTheServer) {
    const auto all = Read(R"([
        {"id": 5, "type": "ChestRush", "start": "2020-06-01T10:00:00Z", "end": "2020-06-04T12:00:00+02:00",
         "intro_duration": 24, "ab_group": "b"},
        {"id": "6", "start": "2020-06-01T10:00:00Z", "end": "2020-06-04T10:00:00Z", "ab_group": null}])");
    ASSERT_TRUE(all) << all.error();
    ASSERT_EQ(all->size(), 2u);
    EXPECT_EQ(all->front().ToString(), "ID: 5, Type: 'ChestRush', From 2020-06-01T10:00:00 to 2020-06-04T10:00:00");
    EXPECT_EQ(all->front().IntroDuration, 24);
    EXPECT_EQ(all->front().ABGroup, "b");
    EXPECT_EQ(all->back().ToString(), "ID: 0, Type: '', From 2020-06-01T10:00:00 to 2020-06-04T10:00:00");
    EXPECT_EQ(all->back().ABGroup, "");
    EXPECT_TRUE(Read("[]")->empty());
}

TEST(EventScheduleTest, IsRejectedIfADateIsMissingOrInvalid) {
    EXPECT_FALSE(Read(R"([{"id": 1, "start": "2020-06-01T10:00:00Z", "end": "soon"}])"));
    EXPECT_FALSE(Read(R"([{"id": 1, "start": "2020-06-01T10:00:00Z"}])"));
    EXPECT_FALSE(Read(R"([7])"));
    EXPECT_FALSE(Read(R"({"status": "ok empty"})"));
}
}  // namespace
