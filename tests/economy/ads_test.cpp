#include "economy/ads.h"
#include <gtest/gtest.h>
#include "economy/constants_data_manager.h"
#include "support/full_purse.h"

namespace {
struct Films : IAds {
    bool IsAvailable(std::string_view) override { return true; }
    void Play(std::string_view, Later<>, Later<>) override {}
};
}  // namespace

TEST(Ads, AreUnavailableBelowTheRequiredPlayerLevel) {
    FullPurse purse({{"Level", 6}});
    const auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    hub->Add<ConstantsDataManager>()->StartLevelAD = 7;
    EXPECT_FALSE(AdsService::IsAvailable(AdPlace::EnergyShop)) << "nobody plays any";
    AdsService::SetManager(New<Films>());
    EXPECT_FALSE(AdsService::IsAvailable(AdPlace::EnergyShop));
    purse["Level"].Amount = 7;
    EXPECT_TRUE(AdsService::IsAvailable(AdPlace::EnergyShop));
}
