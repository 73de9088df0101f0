// Tests the gifts of fireflies: the player can choose one after watching a video ad. Also tests the fireflies of
// events.
#include <gtest/gtest.h>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "core/analytics.h"
#include "core/application_timers.h"
#include "economy/ads.h"
#include "economy/currency_helper.h"
#include "engine/ui/controls.h"
#include "fields/mists_data_manager.h"
#include "support/opened_game.h"
#include "ui/list.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_gifts.h"
#include "world/sky/firefly_view.h"

namespace {
struct Videos : IAds {
    bool IsAvailable(std::string_view place) override { return place == AdPlace::FlyingReward && available; }
    void Play(std::string_view, Later<> on_rewarded, Later<> on_closed) override {
        rewarded = std::move(on_rewarded);
        closed = std::move(on_closed);
    }
    bool available = true;
    Later<> rewarded, closed;
};
// More coins than the board has cells: a gift of coins must not need any room on the board.
struct Gifts : IFireflyGifts {
    std::vector<FireflyGift> Current() override { return {{{"Coins", 5000 + drawn}, ""}, {{"Energy", 5}, ""}}; }
    void Forget() override { ++drawn; }
    int drawn = 0;
};
struct GiftReports : IAnalyticsManager {
    void SendPurchase(std::string_view place, std::string_view reason, const std::vector<CurrencyPair>& paid,
                      const std::vector<CurrencyPair>&) override {
        if (!paid.empty()) sold.push_back({std::string(place) + ' ' + std::string(reason), paid.front()});
    }
    void SendFireflyAd(const std::vector<CurrencyPair>&, int gift) override { picked.push_back(gift); }
    std::vector<int> picked;
    std::vector<std::pair<std::string, CurrencyPair>> sold;
};

struct FireflyGiftTest : testing::Test {
    FireflyGiftTest() {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        OpenGame();
        AdsService::SetManager(videos);
        FireflyGiftsService::SetManager(gifts);
        AnalyticsService::SetManager(reports);
        CurrencyHelper::Grant({{"Level", 10}});
        // Fireflies with gifts come only after some minutes of play.
        Wait(200);
        Fireflies().SendWave();
    }
    ~FireflyGiftTest() override {
        AdsService::SetManager(nullptr);
        FireflyGiftsService::SetManager(nullptr);
        AnalyticsService::SetManager(nullptr);
        DeviceClock::Release();
    }
    static void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            DeviceClock::Step(TimeSpan::Of(0.1));
            Frame::Step(0.1);
        }
    }
    static FireflyLogicComponent& Fireflies() {
        return *BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<FireflyLogicComponent>();
    }
    static Handle<FireflyView> WithGift() {
        for (const auto& view : Fireflies().Flying())
            if (view->GetKind() == FireflyView::Kind::Ad) return view;
        return nullptr;
    }
    static Handle<Window> Tap() {
        const auto view = WithGift();
        const auto at = BoardService::Current()->FirstBoard()->BoardDef()->GetPiecePosition(20, 13);
        view->Owner()->SetPosition({at.x, at.y, view->Owner()->Position().z});
        Fireflies().OnClick(*view);
        Wait(1);
        return UIService::Current()->GetShowed("FireflyAdWindow");
    }
    std::shared_ptr<Videos> videos = New<Videos>();
    std::shared_ptr<Gifts> gifts = New<Gifts>();
    std::shared_ptr<GiftReports> reports = New<GiftReports>();
};
}  // namespace

TEST_F(FireflyGiftTest, ThePlayerGetsOneGiftAfterWatchingAVideoAd) {
    ASSERT_TRUE(WithGift());
    auto window = Tap();
    ASSERT_TRUE(window);
    window->Close();
    Wait(1);
    EXPECT_EQ(reports->picked, std::vector{-1});
    ASSERT_TRUE(WithGift()) << "it waits for her to think again";

    window = Tap();
    ASSERT_TRUE(window);
    const auto& cards = *window->Owner()->GetBelow<List>();
    for (const int row : {0, 1}) cards.At<AnyListItem>(row)->Owner()->Find("btnBuy")->Get<Button>()->OnClick(0);
    Wait(1);
    const int before = CurrencyHelper::Balance("Coins");
    EXPECT_TRUE(WithGift());
    videos->closed();
    videos->rewarded();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 5000);
    EXPECT_EQ(gifts->drawn, 1);
    EXPECT_EQ(reports->picked, (std::vector{-1, 0}));
    EXPECT_FALSE(WithGift());
}

TEST_F(FireflyGiftTest, OnlySilverLightIsReportedToAnalyticsAsAPurchase) {
    const auto board = BoardService::Current()->FirstBoard();
    const auto mist = GameData<MistsDataManager>()->Mists()[0].Position;
    board->BoardLogic()->AddPieceToBoard(mist.X, mist.Y, board->CreatePieceFromType(PieceType::Mist));
    const auto at = board->BoardDef()->GetPiecePosition(20, 13);
    for (const CurrencyPair& gift : {CurrencyPair{"MistMana", 2}, CurrencyPair{"Energy", 3}})
        Fireflies().CreateStatic({at.x, at.y}, gift, ViewType::FireflySeasonalEvent)->OnTap();
    ASSERT_EQ(reports->sold.size(), 1U);
    EXPECT_EQ(reports->sold[0], std::pair(std::string("board_main seasonal"), CurrencyPair{"MistMana", 2}));
}

TEST_F(FireflyGiftTest, TheFireflyLeavesWithItsGiftIfThereIsNoVideoAd) {
    ASSERT_TRUE(WithGift());
    videos->available = false;
    EXPECT_FALSE(Tap());
    EXPECT_FALSE(WithGift());
    Fireflies().SendWave();
    EXPECT_FALSE(WithGift());
}
