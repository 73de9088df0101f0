#include <gtest/gtest.h>
#include "pieces/match_definition.h"

TEST(MergeChains, SkipBuildingSitesAndEndEvenIfCircular) {
    const auto table = std::make_shared<MatchDefinitionComponent::Table>();
    // Type 1 becomes 2, a building site, and then 3. Types 7 and 8 become each other.
    *table = {{1, {2, -1, 3, false, {}}},
              {2, {3, 1, 1, true, {}}},
              {3, {-1, 2, 3, false, {}}},
              {7, {8, 8, 3, false, {}}},
              {8, {7, 7, 3, false, {}}}};
    const auto chains = New<MatchDefinitionComponent>(table);
    using L = std::vector<int>;
    EXPECT_EQ(chains->GetNext(1), 3);
    EXPECT_EQ(chains->GetNext(1, false), 2);
    EXPECT_EQ(chains->GetPrevious(3), 1);
    EXPECT_EQ(chains->GetChain(2), (L{1, 2, 3}));
    EXPECT_EQ(chains->GetChain(1), (L{1, 3}));
    EXPECT_EQ(chains->GetChain(1, false), (L{1, 2, 3}));
    EXPECT_EQ(chains->GetIndexInChain(3), 2);
    EXPECT_EQ(chains->GetChain(99), L{99});
    EXPECT_TRUE(chains->GetChain(-1).empty());
    EXPECT_EQ(chains->GetPieceAmountForMatch(99), -1);
    EXPECT_EQ(chains->GetChain(7).size(), 2U);
}
