// Tests random numbers, dates and times.
#include <gtest/gtest.h>
#include <numeric>
#include "engine/system/random.h"
#include "engine/system/time.h"
#include "engine/system/zip.h"
#include "support/in_zone.h"

using namespace std::string_literals;

TEST(SystemRandom, TheSameSeedAlwaysGivesTheSameNumbers) {
    const auto first = [](std::int32_t seed) {
        Random r(seed);
        std::vector<int> n;
        for (int i = 0; i < 5; ++i) n.push_back(r.Below(1000));
        return n;
    };
    EXPECT_EQ(first(0), (std::vector{726, 817, 768, 558, 206}));
    EXPECT_EQ(first(42), (std::vector{668, 140, 125, 522, 168}));
    EXPECT_EQ(first(-42), first(42));
    EXPECT_EQ(first(std::numeric_limits<int>::min()), first(std::numeric_limits<int>::max()));
}

TEST(SystemRandom, TheSameSeedAlwaysShufflesTheSameWay) {
    std::vector<int> bag(10);
    std::iota(bag.begin(), bag.end(), 0);
    Random(7).Shuffle(bag);
    EXPECT_EQ(bag, (std::vector{4, 1, 8, 6, 9, 2, 0, 5, 7, 3}));
}

TEST(SystemRandom, NumbersCoverTheirWholeRangeButStayInside) {
    Random r(1);
    std::vector<int> between(3), range(2);
    for (int i = 0; i < 1000; ++i) {
        ++between.at(r.Between(-1, 1) + 1);
        ++range.at(r.Range(5, 7) - 5);
    }
    EXPECT_EQ(std::count(between.begin(), between.end(), 0) + std::count(range.begin(), range.end(), 0), 0);
    EXPECT_EQ(r.Range(5, 5), 5);
    EXPECT_EQ(r.Below(0), 0);
    constexpr int kLow = std::numeric_limits<int>::min(), kHigh = std::numeric_limits<int>::max();
    bool below = false, above = false;
    for (int i = 0; i < 50; ++i) {
        const int n = r.Between(kLow, kHigh);
        below |= n < 0;
        above |= n > 0;
    }
    EXPECT_TRUE(below && above);
}

TEST(SystemTime, SupportsDatesFromYear1To9999) {
    EXPECT_EQ(DateTime::Of(1, 1, 1), DateTime::Min());
    EXPECT_EQ(DateTime::Min().Unix(), -62135596800);
    EXPECT_EQ(DateTime::Max().Unix(), 253402300799);
    EXPECT_EQ(DateTime::OfUnix(0), DateTime::Of(1970, 1, 1));
    EXPECT_EQ(DateTime::OfUnix(1714571110).Sortable(), "2024-05-01T13:45:10");
    EXPECT_EQ((DateTime::OfUnix(0) - TimeSpan::Of(1.9)).Unix(), -2);
    EXPECT_EQ(DateTime::Of(2024, 5, 1).DayOfWeek(), 3);
    EXPECT_EQ(DateTime::Of(2024, 5, 1, 23, 59, 59).Midnight(), DateTime::Of(2024, 5, 1));
    EXPECT_EQ((DateTime::Of(2024, 2, 28) + TimeSpan::Of(86400)).Split().day, 29);
}

TEST(SystemTime, SumsAreClampedToTheSupportedDates) {
    EXPECT_EQ(DateTime::OfUnix(1) + TimeSpan::Max(), DateTime::Max());
    EXPECT_EQ(DateTime::OfUnix(1) - TimeSpan::Max(), DateTime::Min());
    EXPECT_EQ(DateTime::OfUnix(std::numeric_limits<std::int64_t>::max()), DateTime::Max());
    EXPECT_EQ(DateTime::OfUnix(std::numeric_limits<std::int64_t>::min()), DateTime::Min());
    EXPECT_EQ(TimeSpan::Max() + TimeSpan::Max(), TimeSpan::Max());
    EXPECT_EQ(TimeSpan::Of(1e300), TimeSpan::Max());
    EXPECT_FALSE(FitsAfter(DateTime::OfUnix(1), TimeSpan::Max()));
    EXPECT_TRUE(FitsAfter(DateTime::OfUnix(1), TimeSpan::Of(60)));
}

TEST(SystemTime, LocalTimeFollowsDaylightSaving) {
    const InZone berlin("CET-1CEST,M3.5.0,M10.5.0/3");
    const auto utc = [](int month, int day, int hour, int minute) {
        return DateTime::Of(2024, month, day, hour, minute);
    };
    EXPECT_EQ(ToLocal(utc(1, 10, 12, 0)), utc(1, 10, 13, 0));
    EXPECT_EQ(ToLocal(utc(7, 10, 12, 0)), utc(7, 10, 14, 0));
    for (const auto moment :
         {utc(3, 31, 0, 59), utc(3, 31, 1, 0), utc(10, 26, 23, 30), utc(10, 27, 1, 0), utc(10, 27, 2, 0)})
        EXPECT_EQ(ToUtc(ToLocal(moment)), moment) << moment.Sortable();
    EXPECT_EQ(ToUtc(utc(10, 27, 2, 30)), utc(10, 27, 1, 30)) << "the hour that comes twice is standard time";
    EXPECT_EQ(ToUtc(utc(3, 31, 2, 30)), utc(3, 31, 1, 30)) << "the hour that never comes";
    EXPECT_EQ(ToLocal(DateTime::Max()), DateTime::Max());
}

TEST(SystemTime, ParsesTheDateFormatsThatServersSend) {
    const InZone east("EST+5");
    const auto read = [](std::string_view text) {
        const auto date = DateTime::Parse(text, DateTime::Zone::Local);
        return date ? date->Iso() : "none";
    };
    EXPECT_EQ(read("2024-05-01T13:45:10Z"), "2024-05-01T13:45:10Z");
    EXPECT_EQ(read("2024-05-01 13:45:10.250+02:00"), "2024-05-01T11:45:10.25Z");
    EXPECT_EQ(read("2024-05-01 13:45"), "2024-05-01T18:45:00Z");
    EXPECT_EQ(read("2024/05/01"), "2024-05-01T05:00:00Z");
    EXPECT_EQ(read(" 05/01/2024 13:45:10 Z"), "2024-05-01T13:45:10Z");
    EXPECT_EQ(read("Wed, 01 May 2024 13:45:10 GMT"), "2024-05-01T13:45:10Z");
    EXPECT_EQ(DateTime::Parse("2024-05-01 13:45:10", DateTime::Zone::Utc)->Iso(), "2024-05-01T13:45:10Z");
    for (const auto* text : {"", "soon", "2024-02-30", "2024-05-01T25:00:00", "2024-05-01T10:00:00 tomorrow",
                             "0000-01-01", "2024-5", "2024--5-01", "Wed, 01 Foo 2024 13:45:10 GMT",
                             "2024-05-01T10:00:00.", "2024-05-01+99", "13/01/2024", "05/01/24"})
        EXPECT_EQ(read(text), "none") << text;
}

TEST(SystemTime, ArchivesAreStampedWithLocalTime) {
    const InZone east("EST+5");
    DeviceClock::Hold(DateTime::Of(2024, 5, 1, 13, 45, 10));
    const std::string packed = Zip::Pack({{"data.bin", "x"}}), timeless = Zip::Pack({{"data.bin", "x"}}, 0);
    DeviceClock::Step(TimeSpan::Of(3600));
    EXPECT_EQ(Zip::Pack({{"data.bin", "x"}}, 0), timeless);
    DeviceClock::Release();
    EXPECT_EQ(packed.substr(8, 6), "\x08\0\xA5\x45\xA1\x58"s) << "deflated, at 08:45:10 of that day";
}

TEST(SystemTime, AStoppedClockMovesOnlyWhenStepped) {
    DeviceClock::Hold(DateTime::OfUnix(1000));
    const auto before = DeviceClock::Monotonic();
    DeviceClock::Step(TimeSpan::Of(2.5));
    EXPECT_EQ(DeviceClock::UtcNow(), DateTime::OfUnix(1002) + TimeSpan::Of(0.5));
    EXPECT_EQ(DeviceClock::Monotonic(), before + 2500);
    DeviceClock::Release();
    EXPECT_GT(DeviceClock::Unix(), 1'700'000'000);
}
