#include "profile/ab_tests.h"
#include <gmock/gmock.h>
#include "core/addresses.h"
#include "profile/fresh_profile.h"

namespace {
struct AbTestsTest : testing::Test {
    void SetUp() override { Addresses::UseServer("http://127.0.0.1:1"); }
    void TearDown() override { Addresses::UseServer(""); }
    static std::string Groups(UserProfile& profile) {
        const auto hub = New<GameDataManager>();
        hub->Profile = &profile;
        GameDataService::SetManager(hub);
        std::string all;
        for (auto& test : hub->Add<AbTestDataManager>()->Tests()) all += test.Serialize() + ' ';
        return all;
    }
};

TEST_F(AbTestsTest, GroupsByTheLastDigitOfThePlayersId) {
    const auto group = &AbTestDataManager::GenerateTestGroup;
    EXPECT_EQ(group(2, "7"), "a");
    EXPECT_EQ(group(2, "x8"), "b");
    EXPECT_EQ(group(3, "E"), "c");
    EXPECT_EQ(group(9, "8"), "i");
    for (const char* nobody : {"", "g", "-"}) EXPECT_EQ(group(3, nobody), "") << nobody;
    EXPECT_EQ(group(0, "7"), "");
    EXPECT_THAT(group(3, "f"), testing::AnyOf("a", "b", "c")) << "by lot";
}

TEST_F(AbTestsTest, KeepsEachPlayerInTheSameGroup) {
    const auto profile = DefaultProfileBuilder::Create();
    profile->ClientID = "8";
    EXPECT_EQ(Groups(*profile), "event_game;b gnomeless;b iap_bonus_items;i ");
    // This player isn't new: some tests are only for new players.
    profile->Version = 3;
    EXPECT_EQ(Groups(*profile), "event_game;b gnomeless;null iap_bonus_items;null ");
    AbTestItem kept;
    ASSERT_TRUE(kept.Deserialize("gnomeless;a"));
    profile->GetComponent<AbTestSaveComponent>()->Tests = {kept};
    EXPECT_EQ(Groups(*profile), "event_game;b gnomeless;a iap_bonus_items;null ");
    Addresses::UseServer("");
    EXPECT_EQ(Groups(*profile), "") << "nobody would learn anything from it";
}
}  // namespace
