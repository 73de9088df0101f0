#include "economy/compensations.h"
#include <gtest/gtest.h>

TEST(Compensations, CanBeClaimedOnlyOnce) {
    const auto part = New<CompensationsComponent>();
    ASSERT_TRUE(
        ParseRecord(R"({"CompensationDefs":["MonumentMigration;Crystals:170;A1:x;","Monument;Coins:5;"]})", *part));
    EXPECT_EQ(part->Claim("Monument"), (std::vector<CurrencyPair>{{"Coins", 5}}));
    EXPECT_TRUE(part->Claim("Monument").empty());
    ASSERT_EQ(part->Owed.size(), 1U) << "a longer name is another one";
    EXPECT_EQ(part->Owed[0].Serialize(), "MonumentMigration;Crystals:170;A1:0;");
}
