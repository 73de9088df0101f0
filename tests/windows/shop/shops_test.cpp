// Tests purchases in all shop windows: the player must pay and get the goods in the same step, and only once.
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "core/analytics.h"
#include "economy/ads.h"
#include "economy/compensations.h"
#include "economy/currency_helper.h"
#include "economy/exchange.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "profile/profile_service.h"
#include "support/opened_game.h"
#include "support/watcher.h"
#include "trade/market.h"
#include "ui/hint_arrows.h"
#include "windows/shop/shop_card.h"
#include "world/treasures/chances.h"

namespace {
struct Store : IStore {
    Later<bool> answer;
    std::string PriceText(std::string_view product) const override { return product == "iap1" ? "$2" : ""; }
    void Buy(std::string_view, Vec2, Later<bool> on_end) override { answer = std::move(on_end); }
};

struct VideoAds : IAds {
    bool IsAvailable(std::string_view) override { return true; }
    void Play(std::string_view, Later<> on_rewarded, Later<> on_closed) override {
        on_closed();
        on_rewarded();
    }
};
struct Reports : IAnalyticsManager {
    void SendPurchase(std::string_view place, std::string_view reason, const std::vector<CurrencyPair>&,
                      const std::vector<CurrencyPair>&) override {
        said += std::string(place) + ' ' + std::string(reason) + '\n';
    }
    void SendAd(std::string_view place) override { said += "film at " + std::string(place) + '\n'; }
    void SendAdSeen(std::string_view place) override { said += "seen at " + std::string(place) + '\n'; }
    std::string said;
};

struct Cloud : IProfileCloud {
    void Upload(std::string, std::string, bool, Later<std::string>) override { ++sent; }
    int sent = 0;
};

struct ShopsTest : testing::Test {
    ShopsTest() {
        Drawing::screen = {1920, 1080};
        OpenGame();
        Wait(1);
    }
    ~ShopsTest() override { StoreService::SetManager(nullptr); }
    static Handle<Window> Open(const char* name) {
        const auto window = UIService::Current()->ShowWindow(name);
        Wait(1);
        return window;
    }
    static Handle<ShopCard> Card(const char* icon) {
        const auto top = UIService::Current()->GetTopWindow();
        for (auto* card : top->Owner()->AllBelow<ShopCard>())
            if (card->Item().Icon == icon) return card;
        return nullptr;
    }
    static void LoadAnew() {
        ReloadScene("main");
        while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
        RunUntilOpen();
        Wait(1);
    }
    static bool Press(const SceneObject& button) {
        if (!button.IsActive() || !button.box->Interactive()) return false;
        button.Get<Button>()->OnClick(0);
        return true;
    }
    static bool Press(const char* icon) { return Press(*Card(icon)->Owner()->Find("buy")); }
    static int Have(std::string_view currency) { return CurrencyHelper::Balance(currency); }
};

TEST_F(ShopsTest, SellTheFourthEnergyPackForTwiceThePrice) {
    CurrencyHelper::Grant({{"Coins", 5000}});
    const int coins = Have("Coins"), energy = Have("Energy");
    Open("EnergyShopWindow");
    ASSERT_TRUE(Press("EnergyShopIcon2"));
    EXPECT_EQ(Have("Energy"), energy + 80);
    EXPECT_EQ(Have("Coins"), coins - 560);
    EXPECT_FALSE(Card("EnergyShopIcon3")) << "there are no films";
    for (int i = 0; i < 2; ++i) Press("EnergyShopIcon2");
    const int before = Have("Coins");
    Press("EnergyShopIcon2");
    EXPECT_EQ(Have("Coins"), before - 2 * 560);
}

TEST_F(ShopsTest, ReportEachEnergyPackToAnalyticsAndUploadTheSave) {
    const auto reports = New<Reports>();
    AnalyticsService::SetManager(reports);
    AdsService::SetManager(New<VideoAds>());
    CurrencyHelper::Spend({"Coins", Have("Coins")});
    CurrencyHelper::Grant({{"Level", 10}, {"Coins", 60}});  // Enough coins for a little energy.
    const auto cloud = New<Cloud>();
    ProfileCloudService::SetManager(cloud);
    const int energy = Have("Energy");
    Open("EnergyShopWindow");
    EXPECT_TRUE(Press("EnergyShopIcon1"));
    EXPECT_FALSE(Press("EnergyShopIcon1")) << "it took all her coins";
    EXPECT_TRUE(Press("EnergyShopIcon3"));
    EXPECT_EQ(Have("Energy"), energy + 7 + 15);
    CurrencyHelper::Grant({{"Coins", 560}});
    EXPECT_TRUE(Press("EnergyShopIcon2"));
    EXPECT_EQ(reports->said,
              "film at energy_shop\n"
              "shop_energy energy_adaptive\n"
              "seen at energy_shop\n"
              "shop_energy energy_ad\n"
              "shop_energy energy_full\n");
    EXPECT_EQ(cloud->sent, 3) << "what she has paid for is kept on the server, too";
    ProfileCloudService::SetManager(nullptr);
    reports->said.clear();
    UIService::Current()->CloseWindow("EnergyShopWindow");
    Wait(1);
    SetProfileIsland("event1");
    Open("EnergyShopWindow");
    EXPECT_EQ(reports->said, "film at energy_shop_event\n");
    SetProfileIsland("main");
    AdsService::SetManager(nullptr);
    AnalyticsService::SetManager(nullptr);
}

TEST_F(ShopsTest, FinishThePurchaseAfterPayingMissingCoinsWithCrystals) {
    CurrencyHelper::Spend({"Coins", Have("Coins")});
    CurrencyHelper::Grant({{"Crystals", 200}});
    const int crystals = Have("Crystals"), energy = Have("Energy");
    Open("EnergyShopWindow");
    ASSERT_TRUE(Press("EnergyShopIcon2"));
    Wait(1);
    EXPECT_EQ(Have("Energy"), energy);
    const auto question = UIService::Current()->GetShowed("ConfirmationWindow");
    ASSERT_TRUE(question);
    Press(*question->Owner()->Find("#buy"));
    EXPECT_EQ(Have("Energy"), energy + 80);
    EXPECT_EQ(Have("Crystals"), crystals - 129);
    EXPECT_EQ(Have("Coins"), 0);
}

TEST_F(ShopsTest, SendNoSecondStoreRequestWhileOneIsPending) {
    Open("HardShopWindow");
    EXPECT_FALSE(Press("HardShopIcon1")) << "there is no store";
    const auto store = New<Store>();
    StoreService::SetManager(store);
    UIService::Current()->CloseWindow("HardShopWindow");
    Wait(1);
    Open("HardShopWindow");
    EXPECT_FALSE(Press("HardShopIcon2")) << "the store doesn't know it";
    ASSERT_TRUE(Press("HardShopIcon1"));
    const auto answer = std::exchange(store->answer, {});
    Press("HardShopIcon1");
    EXPECT_FALSE(store->answer);
    answer(false);
    Press("HardShopIcon1");
    EXPECT_TRUE(store->answer) << "she may change her mind";
}

// If the game reloads during a purchase, the player must have paid and got the goods, or neither.
TEST_F(ShopsTest, LoseAndDuplicateNothingIfTheGameReloadsDuringAPurchase) {
    using Change = std::vector<CurrencyPair>;
    const auto part = [](const char* path) -> const SceneObject& {
        return *UIService::Current()->GetTopWindow()->Owner()->Find(path);
    };
    const auto ask_for_coins = [] {
        UIService::Current()->ShowWindow(MarketModel{MarketTabType::Coins});
        Wait(1);
        const auto goods = UIService::Current()->GetTopWindow()->Owner()->GetBelow<List>();
        Press(*goods->At<AnyListItem>(0)->Owner()->Find("unlockObj/btnBuy"));
        Wait(1);
    };
    const struct {
        const char* what;
        std::function<void()> buy;
        Change change;
    } roads[] = {
        {"a pack of energy",
         [] {
             Open("EnergyShopWindow");
             Press("EnergyShopIcon2");
         },
         {{"Coins", -560}, {"Energy", 80}, {"Mana", 10}}},
        {"coins for crystals",
         [&] {
             ask_for_coins();
             Press(part("#buy"));
         },
         {{"Coins", 120}, {"Crystals", -24}}},
        {"a question that nobody answers", ask_for_coins, {{"Coins", 0}, {"Crystals", 0}}},
        {"fruit for coins",
         [&] {
             UIService::Current()->ShowWindow(Conversion{.Price = {"PR_A5", 3}, .Product = {"Coins", 9}});
             Wait(1);
             Press(part("#convert"));
         },
         {{"PR_A5", -3}, {"Coins", 9}}},
        {"what she is owed",
         [&] {
             Saved<CompensationsComponent>()->Owed = {{"Monument", {{"Crystals", 7}}}};
             UIService::Current()->ShowWindow(Saved<CompensationsComponent>()->Owed[0]);
             Wait(1);
             Press(part("#collect"));
         },
         {{"Crystals", 7}}},
        {"a builder",
         [&] {
             Open("ExtraWorkerWindow");
             Press(part("#buy"));
         },
         {{"Crystals", -40}, {"Worker", 1}, {"WorkerLimit", 1}}},
    };
    for (const double seconds : {0.0, 0.2})
        for (const auto& road : roads) {
            SCOPED_TRACE(road.what);
            // The extra builder hired in the first round is still there, so the player can't hire another one.
            if (seconds > 0 && Have("WorkerBuyCount") > 0 && road.change.back().Currency == "WorkerLimit") continue;
            CurrencyHelper::Grant({{"Coins", 2000}, {"Crystals", 100}, {"Energy", 100}, {"PR_A5", 5}});
            Change before;
            for (const auto& [currency, by] : road.change) before.push_back({currency, Have(currency) + by});
            road.buy();
            Wait(seconds);
            LoadAnew();
            for (const auto& [currency, amount] : before) EXPECT_EQ(Have(currency), amount) << currency;
            EXPECT_FALSE(UIService::Current()->IsAnyOpen());
        }
    const auto workers = BoardService::Current()->FirstBoard()->GetComponent<WorkersComponent>();
    EXPECT_TRUE(workers->Extra->IsExecuteable()) << "she works, and leaves when her time is up";
}

TEST_F(ShopsTest, HireOnlyOneBuilderAndResetTheOfferAfterARefusal) {
    CurrencyHelper::Grant({{"Crystals", 100}});
    const int crystals = Have("Crystals"), builders = Have("Worker"), limit = Have("WorkerLimit");
    const auto window = Open("ExtraWorkerWindow");
    const auto& buy = *window->Owner()->Find("#buy");
    Press(buy);
    Press(buy);
    EXPECT_EQ(Have("Crystals"), crystals - 40);
    EXPECT_EQ(Have("Worker"), builders + 1);
    EXPECT_EQ(Have("WorkerLimit"), limit + 1);
    EXPECT_EQ(Have("WorkerBuyCount"), 1);
    Wait(4);
    Open("ExtraWorkerWindow");
    UIService::Current()->CloseWindow("ExtraWorkerWindow");
    EXPECT_EQ(Have("WorkerBuyCount"), 0) << "she said no";
}

TEST_F(ShopsTest, HireNoSecondExtraBuilderWhileOneIsHired) {
    const auto hire = [] {
        const auto window = UIService::Current()->ShowWindow(ExtraWorkerOffer{});
        Wait(1);
        Press(*window->Owner()->Find("#buy"));
        window->Close();
        Wait(0.5);
    };
    CurrencyHelper::Grant({{"Crystals", 200}});
    const int crystals = Have("Crystals"), limit = Have("WorkerLimit");
    hire();
    auto* panels = UIService::Current()->GetShowed("ResourcePanelWindow")->Owner();
    Press(*panels->Find("#ResourcePanelContainerDownWorker")->Find("panel"));
    const auto window = UIService::Current()->GetShowed("ExtraWorkerWindow");
    ASSERT_TRUE(window);
    EXPECT_FALSE(window->Owner()->Find("#buy")->IsActive()) << "she is on her way";
    hire();
    EXPECT_EQ(Have("Crystals"), crystals - 40);
    Wait(2);

    // The builder's time ends while the player touches the screen, so the offer of the next builder has to wait.
    Thumb::Down(0, {5, 5});
    BoardService::Current()->FirstBoard()->GetComponent<WorkersComponent>()->Extra->Complete();
    hire();
    Thumb::Up(0);
    Wait(4);
    EXPECT_EQ(Have("WorkerLimit"), limit + 1);
    EXPECT_FALSE(UIService::Current()->IsShown("ExtraWorkerWindow")) << "the next one is there";
}

TEST_F(ShopsTest, ExplainChestChancesWhenAnInfoButtonIsTapped) {
    const auto window = UIService::Current()->ShowWindow(LootBoxModel{"", "", {{}, {}}});
    Wait(1);
    std::vector<SceneObject*> signs;
    window->Owner()->Each([&](SceneObject& part) {
        if (part.name == "btnInfo" && part.IsActive()) signs.push_back(&part);
    });
    ASSERT_GE(signs.size(), 2U);
    for (const int which : {0, 1, 0}) {
        Press(*signs[static_cast<std::size_t>(which)]);
        EXPECT_TRUE(window->Hints().IsPointing());
    }
    Press(*signs[0]);
    EXPECT_FALSE(window->Hints().IsPointing());
}

TEST_F(ShopsTest, OfferTheNextExtraBuilderOnlyOnceWhenOneLeaves) {
    constexpr BoardPosition a{1, 1, 1}, b{2, 2, 1};
    const auto workers = BoardService::Current()->FirstBoard()->GetComponent<WorkersComponent>();
    CurrencyHelper::Spend({"Worker", Have("Worker")});
    workers->InitExtra();
    workers->StartExtra();
    CurrencyHelper::Grant({{"Worker", 1}});
    const auto job = New<TimerComponent>();
    for (const auto& cell : {a, b}) ASSERT_TRUE(workers->Get(cell, job));
    Open("SettingsWindow");
    workers->Extra->Complete();
    workers->Return(a);
    Wait(1);
    for (const char* window : {"SettingsWindow", "ExtraWorkerWindow"}) {
        ASSERT_TRUE(UIService::Current()->IsShown(window));
        UIService::Current()->CloseWindow(window);
        Wait(10);
    }
    EXPECT_FALSE(UIService::Current()->IsAnyOpen());
}

TEST_F(ShopsTest, OfferTheNextExtraBuilderOnlyAfterTheTouchEnds) {
    const auto is_shown = [] { return UIService::Current()->IsShown("ExtraWorkerWindow"); };
    const auto workers = BoardService::Current()->FirstBoard()->GetComponent<WorkersComponent>();
    workers->InitExtra();
    workers->StartExtra();
    for (int job = 0; Have("Worker") > 0; ++job) workers->Get({job, 1, 1}, {});
    workers->Extra->Complete();
    Wait(5);
    ASSERT_TRUE(is_shown()) << "she leaves when she is done";
    UIService::Current()->GetShowed("ExtraWorkerWindow")->CloseNow();
    Thumb::Down(0, {960, 540});
    Thumb::Move(0, {1000, 540});
    workers->Return({0, 1, 1});
    Wait(1);
    EXPECT_FALSE(is_shown());
    workers->InitExtra();
    Thumb::Up(0);
    Wait(5);
    EXPECT_FALSE(is_shown()) << "the next one came meanwhile";
    workers->Extra->Complete();
    Wait(5);
    EXPECT_TRUE(is_shown());
}

TEST_F(ShopsTest, PayACompensationOnlyOnce) {
    Saved<CompensationsComponent>()->Owed = {{"Monument", {{"Crystals", 7}}}};
    const int crystals = Have("Crystals");
    const auto window = UIService::Current()->ShowWindow(Saved<CompensationsComponent>()->Owed[0]);
    Wait(1);
    UIService::Current()->OnBackButtonPress();
    EXPECT_TRUE(window->IsOpen());
    for (int i = 0; i < 2; ++i) Press(*window->Owner()->Find("#collect"));
    EXPECT_EQ(Have("Crystals"), crystals + 7);
    EXPECT_TRUE(Saved<CompensationsComponent>()->Owed.empty());
}
}  // namespace
