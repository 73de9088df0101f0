#include "app/switches.h"
#include <gtest/gtest.h>

namespace {
TEST(Switches, CanBeCombinedInAnyOrder) {
    const auto read = Switches::Read({"candlewren://gift", "--server", "http://here", "--for", "5"});
    ASSERT_TRUE(read) << read.error();
    EXPECT_EQ(read->Value("--server"), "http://here");
    EXPECT_EQ(read->Value("--for"), "5");
    EXPECT_EQ(read->Links(), std::vector<std::string>{"candlewren://gift"});
    EXPECT_FALSE(Switches::Read({})->Has("--for"));
}

TEST(Switches, RejectUnknownNamesAndMissingValues) {
    EXPECT_EQ(Switches::Read({"--fro", "5"}).error(), "unknown: --fro");
    EXPECT_EQ(Switches::Read({"5"}).error(), "unknown: 5");
    for (const auto& slip : std::vector<std::vector<std::string>>{{"--for"}, {"--for", "soon"}, {"--for", "--dev"}})
        EXPECT_EQ(Switches::Read(slip).error(), "--for needs SECONDS");
    EXPECT_EQ(Switches::Read({"--reports", "--dev"}).error(), "--reports needs FILE");
}
}  // namespace
