#include "engine/base/plain_text.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(PlainText, Splits) {
    EXPECT_THAT(Split(";a;;b;", ';'), ElementsAre("", "a", "", "b", ""));
    EXPECT_THAT(Split(";a;;b;", ';', EmptyParts::Drop), ElementsAre("a", "b"));
    EXPECT_THAT(Split("", ';'), ElementsAre(""));
    EXPECT_THAT(Split("", ';', EmptyParts::Drop), ElementsAre());
}

TEST(PlainText, ReadsWholeNumbersStrictly) {
    EXPECT_EQ(ParseInt(" -12\t"), -12);
    EXPECT_EQ(ParseInt("+7"), 7);
    for (const char* bad : {"", " ", "+", "+-7", "1 2", "12a", "0x10", "2147483648"}) EXPECT_FALSE(ParseInt(bad)) << bad;
    EXPECT_EQ(ParseLong("-9223372036854775808"), INT64_MIN);
}

TEST(PlainText, WritesFloatsShort) {
    for (const auto& [value, text] : {std::pair{0.5F, "0.5"}, {-2.25F, "-2.25"}, {100000.0F, "100000"}, {0.1F, "0.1"},
                                      {1e-5F, "1E-05"}, {1.23456789F, "1.234568"}, {1e10F, "1E+10"}, {0.0F, "0"}})
        EXPECT_EQ(FloatText(value), text);
    EXPECT_EQ(ParseNumber("1E-05"), 1e-5);
}
