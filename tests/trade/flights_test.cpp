#include "trade/flights.h"
#include <gtest/gtest.h>
#include "core/content.h"
#include "engine/scene/frame.h"
#include "support/full_purse.h"
#include "support/screens.h"
#include "ui/ui_manager.h"

namespace {
struct FlightsTest : testing::Test {
    FullPurse purse;
    std::string landed;
    Later<> done = Always{[this] { landed += "done "; }};

    FlightsTest() {
        ContentService::SetManager(New<ContentManager>());
        UIService::SetManager(New<QvUIManager>());
        FlightsService::SetManager(New<Flights>());
        PurseService::Current()->OnShownChanged.Connect(Always{[this](std::string_view currency) {
            landed += std::to_string(PurseService::Current()->Shown(currency)) + " ";
        }});
    }
    ~FlightsTest() override {
        FlightsService::SetManager(nullptr);
        UIService::SetManager(nullptr);
        ContentService::SetManager(nullptr);
    }
    static void Pass(double seconds) {
        for (double t = 0; t < seconds; t += 0.02) Frame::Step(0.02);
    }
};
const char* const kPanel = R"({"Box": {"size": [100, 50]}, "FlightTarget": {"currency": "Coins"}})";
}  // namespace

TEST_F(FlightsTest, CoinsArriveOnTheirPanelInSeveralParts) {
    const Shown panel(kPanel);
    CurrencyHelper::Grant({{"Coins", 12}})->Fly({10, 10}, done);
    Pass(0.8);
    EXPECT_EQ(landed, "");
    Pass(1);
    EXPECT_EQ(landed, "3 6 8 10 12 done ");
}

TEST_F(FlightsTest, KeepThePanelInFrontOfWindowsUntilTheLastCoinLands) {
    const Shown panel(kPanel);
    const int behind = panel.root->Layer();
    CurrencyHelper::Grant({{"Coins", 1}})->Fly({10, 10});
    Pass(0.5);
    CurrencyHelper::Grant({{"Coins", 1}})->Fly({10, 10});
    Pass(0.7);
    ASSERT_EQ(landed, "1 ");
    EXPECT_GT(panel.root->Layer(), 27);
    Pass(1.3);
    EXPECT_EQ(landed, "1 2 ");
    EXPECT_EQ(panel.root->Layer(), behind);
}

// The player leaves the island while coins still fly. The panel must not stay in front of the windows after that, and
// must work again for the next coins.
TEST_F(FlightsTest, APanelHiddenDuringAFlightReturnsBehindTheWindows) {
    const Shown panel(kPanel);
    const int behind = panel.root->Layer();
    CurrencyHelper::Grant({{"Coins", 1}})->Fly({10, 10});
    Pass(0.5);
    panel.root->SetActive(false);
    FlightsService::SetManager(New<Flights>());
    panel.root->SetActive(true);
    EXPECT_EQ(panel.root->Layer(), behind);
    CurrencyHelper::Grant({{"Coins", 1}})->Fly({10, 10});
    Pass(0.5);
    EXPECT_GT(panel.root->Layer(), 27);
    Pass(2);
    EXPECT_EQ(panel.root->Layer(), behind);
}

TEST_F(FlightsTest, CoinsAreCountedAtOnceIfThereIsNoPanel) {
    CurrencyHelper::Grant({{"Coins", 12}})->Fly({10, 10}, done);
    EXPECT_EQ(landed, "12 done ");
}

TEST_F(FlightsTest, AllCoinsAreCountedEvenIfThePanelOrTheServiceIsDestroyed) {
    {
        const Shown panel(kPanel);
        CurrencyHelper::Grant({{"Coins", 3}, {"Coins", 4}})->Fly({10, 10}, done);
        Pass(0.4);
    }
    // The second reward hadn't started to fly: it is counted at once.
    Pass(0.2);
    EXPECT_EQ(landed, "4 ");
    Tween::KillAll();
    FlightsService::SetManager(nullptr);
    Pass(0.1);
    EXPECT_TRUE(landed.ends_with("7 done ")) << landed;
}
