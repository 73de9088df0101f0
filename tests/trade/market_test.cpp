// Tests the market on a real island: offers, payments, new goods, free energy and the lottery. Away() saves the game
// and loads it again after some time: nothing may be lost, or given twice.
#include "trade/market.h"
#include <gtest/gtest.h>
#include "core/currency.h"
#include "core/local_notifications.h"
#include "economy/constants_data_manager.h"
#include "economy/shop_catalogue.h"
#include "fields/test_field.h"
#include "profile/air_ships.h"
#include "profile/user_purchases.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "trade/lottery.h"
#include "trade/market_logic.h"
#include "trade/market_save.h"
#include "world/sky/air_ships.h"

namespace {
using enum PieceType::Id;
using enum MarketItemState;

using Tables = TestTables<CodexDataManager, CharactersDataManager, LevelsDataManager, ConstantsDataManager,
                          ShopDataManager, MarketDataManager, LotteryDataManager>;

class MarketPlace : public testing::Test {
protected:
    void SetUp() override {
        DeviceClock::Hold(ToUtc(DateTime::Of(2026, 5, 1, 12)));
        PurseService::SetManager(New<Purse>());
        PieceRewardsService::SetManager(New<AirShipRewards>());
        const auto profile = DefaultProfileBuilder::Create();
        profile->GetStorageItem(Currency::Level).Amount = 5;
        Open(profile);
    }
    void TearDown() override {
        field.reset();
        PieceRewardsService::SetManager(nullptr);
        PurseService::SetManager(nullptr);
        DeviceClock::Release();
    }
    void Open(const std::shared_ptr<UserProfile>& profile) {
        field.emplace(profile);
        clock = field->board->Add<MarketLogicComponent>();
        Market().UpdateSlots(false);
    }
    void Pass(int seconds) const {
        DeviceClock::Step(TimeSpan::Of(seconds));
        Frame::Step(0.25);
        Frame::Step(0.25);
    }
    void Away(int seconds) {
        const auto saved = field->SaveAndLoad();
        Tween::KillAll();
        field.reset();
        DeviceClock::Step(TimeSpan::Of(seconds));
        Open(saved);
        Pass(0);
    }
    static MarketDataManager& Market() { return *GameData<MarketDataManager>(); }
    static MarketItem& Slot(int uid) {
        for (const auto& item : Market().Items())
            if (item->Uid == uid) return *item;
        throw std::out_of_range("no such slot");
    }
    static int Shipped(int type) {
        int count = 0;
        for (const auto& ship : Saved<AirShipSaveComponent>()->Items)
            if (const auto found = ship.Payload.find(type); found != ship.Payload.end()) count += found->second;
        return count;
    }

    std::optional<TestFieldWith<Tables>> field;
    Handle<MarketLogicComponent> clock;
};

TEST_F(MarketPlace, SellsEachItemOnlyWhileInStockAlsoAfterARestart) {
    constexpr int kSeeds = 4, kFree = 1;
    EXPECT_EQ(Slot(kFree).State(), Free);
    EXPECT_TRUE(Market().IsAnythingFree(MarketTabType::Supplies));
    EXPECT_TRUE(Slot(kFree).Take());
    EXPECT_FALSE(Slot(kFree).Take()) << "there was one";
    EXPECT_FALSE(Market().IsAnythingFree());

    CurrencyHelper::Spend({"Coins", CurrencyHelper::Balance("Coins")});
    EXPECT_FALSE(Slot(kSeeds).Take());
    EXPECT_EQ(Slot(kSeeds).Capacity(), 3);
    CurrencyHelper::Grant({{"Coins", 500}});
    const int price = Slot(kSeeds).Price()->Amount;
    EXPECT_TRUE(Slot(kSeeds).Take());
    Away(0);
    EXPECT_EQ(Slot(kFree).State(), Claimed);
    EXPECT_EQ(Slot(kSeeds).Capacity(), 2);
    EXPECT_EQ(Shipped(CH_Free), 1);
    EXPECT_EQ(Shipped(SK1_PR), 1);
    EXPECT_TRUE(Slot(kSeeds).Take());
    EXPECT_TRUE(Slot(kSeeds).Take());
    EXPECT_EQ(Slot(kSeeds).State(), Claimed);
    EXPECT_FALSE(Slot(kSeeds).Take());
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), 500 - 3 * price);
    EXPECT_EQ(Shipped(SK1_PR), 3);
}

TEST_F(MarketPlace, SellsCoinsWithoutLimit) {
    constexpr int kCoins = 2;
    CurrencyHelper::Grant({{"Crystals", 100}});
    const int coins = CurrencyHelper::Balance("Coins");
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Slot(kCoins).Take());
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), coins + 3 * Slot(kCoins).Reward().Amount);
    EXPECT_EQ(Slot(kCoins).State(), Normal);
}

TEST_F(MarketPlace, UnlocksSlotsByLevelAndOffersPiecesThatThePlayerKnows) {
    constexpr int kFruit = 5, kMoreFruit = 6, kPieces = 7, kOrb = 15;
    EXPECT_EQ(Slot(kOrb).Current(), nullptr);
    EXPECT_EQ(Slot(kOrb).State(), Lock);
    EXPECT_EQ(Slot(kOrb).TabType(), MarketTabType::Magic);
    EXPECT_EQ(Slot(kPieces).Current(), nullptr) << "she knows no piece yet";
    EXPECT_EQ(Slot(kFruit).Current(), nullptr);

    for (const int known : {A1, A2, A3, PR_C4, PR_A4, PR_D4}) GameData<CodexDataManager>()->OnPieceBuilded(known);
    ProfileService::Current()->CurrentProfile()->GetStorageItem(Currency::Level).Amount = 16;
    Market().UpdateSlots(false);
    EXPECT_EQ(Slot(kPieces).Reward().Currency, "A2") << "the second of the only chain whose third she knows";
    EXPECT_EQ(Slot(kFruit).Reward(), (CurrencyPair{"PR_D5", 3})) << "the newest that she grows";
    EXPECT_EQ(Slot(kMoreFruit).Reward().Currency, "PR_A5");
    EXPECT_EQ(Slot(kFruit).Price()->Amount, 3 * GetPieceDef(PR_D5)->ExchangePrice->Amount);
    EXPECT_EQ(Slot(kOrb).State(), Normal);

    CurrencyHelper::Grant({{"Coins", 1000}});
    const int larder = CurrencyHelper::Balance("PR_D5");
    EXPECT_TRUE(Slot(kFruit).Take());
    EXPECT_EQ(Shipped(PR_D5), 3);
    EXPECT_EQ(CurrencyHelper::Balance("PR_D5"), larder) << "had once, not twice";
}

TEST_F(MarketPlace, HasNewGoodsEveryFewHours) {
    constexpr int kFree = 1;
    Slot(kFree).Take();
    const int delay = GameData<ConstantsDataManager>()->MarketUpdateDelay;
    Pass(delay / 2);
    Away(delay / 4);
    EXPECT_EQ(Slot(kFree).State(), Claimed);
    Away(delay / 4 + 1);
    EXPECT_EQ(Slot(kFree).State(), Free);
    EXPECT_TRUE(clock->ResetMarketTimer->IsStarted);
    EXPECT_NEAR(clock->ResetMarketTimer->SecondsLeft(), delay, 2);
}

TEST_F(MarketPlace, KeepsTheSavedSlotsIfTheMarketTableIsMissing) {
    const auto save = Saved<MarketSaveComponent>();
    save->Collect();
    const auto slots = save->Slots.size();
    EXPECT_GT(slots, 2U);
    GameDataService::Current()->Remove<MarketDataManager>();
    save->Collect();
    EXPECT_EQ(save->Slots.size(), slots);
}

TEST(MarketSave, ReadsOldEntriesAndSkipsInvalidOnes) {
    MarketSaveItem slot;
    ASSERT_TRUE(slot.Deserialize("3,1,1,1001204,5"));
    EXPECT_EQ(slot.Serialize(), "3,1,1,1001204,5,-1");
    EXPECT_FALSE(slot.Deserialize("3,1,1,house,5,2"));
    LotterySaveItem box{2, {{"Energy", 10}, {"A1", 1}, {"Coins", 25}}};
    EXPECT_EQ(box.Serialize(), "2,40:10,10:25,");
    ASSERT_TRUE(box.Deserialize("2,40:10,999999:1,:,10:25,"));
    EXPECT_EQ(box.Rewards, (std::vector<CurrencyPair>{{"Energy", 10}, {"Coins", 25}}));
}

// ---- Free energy

TEST(FreeEnergy, CanBeClaimedOnceEachTimeItComes) {
    constexpr int kHour = 3600, kNever = -1000 * kHour;
    const std::vector<int> openings{8 * kHour, 20 * kHour};
    const struct {
        int now, claimed, left, next;
    } cases[] = {
        {9 * kHour, kNever, kHour, 11 * kHour},     {9 * kHour, 9 * kHour, -1, 11 * kHour},
        {9 * kHour, 8 * kHour, -1, 11 * kHour},     {8 * kHour, kNever, 2 * kHour, 12 * kHour},
        {10 * kHour, kNever, -1, 10 * kHour},       {23 * kHour, 20 * kHour, -1, 9 * kHour},
        {21 * kHour, 9 * kHour, kHour, 11 * kHour},
    };
    for (const auto& c : cases) {
        const auto free = FreeEnergy::At(c.now, c.claimed, openings, 2 * kHour);
        EXPECT_EQ(free.left, c.left) << c.now << " " << c.claimed;
        EXPECT_EQ(free.next, c.next) << c.now << " " << c.claimed;
    }
    EXPECT_EQ(FreeEnergy::At(0, kNever, {}, kHour).next, -1);
}

TEST_F(MarketPlace, GivesFreeEnergyOnceEachTimeUntilItExpires) {
    Away(100000);
    EXPECT_TRUE(clock->IsFreeEnergyThere()) << "the first waits for ever";
    DeviceClock::Hold(ToUtc(DateTime::Of(2026, 5, 4, 15)));
    clock->FreeEnergyClaim();
    EXPECT_FALSE(clock->IsFreeEnergyThere());
    Away(60);
    EXPECT_FALSE(clock->IsFreeEnergyThere());
    Pass(static_cast<int>(clock->ResetEnergyTimer->SecondsLeft()) + 1);
    EXPECT_TRUE(clock->IsFreeEnergyThere());
    EXPECT_FALSE(clock->ResetEnergyTimer->IsStarted);
    Pass(static_cast<int>(clock->ClaimEnergyTimer->SecondsLeft()) + 1);
    EXPECT_FALSE(clock->IsFreeEnergyThere()) << "she was late";
    EXPECT_TRUE(clock->ResetEnergyTimer->IsStarted);
}

TEST_F(MarketPlace, GivesFreeEnergyByLocalTimeButNotTwiceIfTheTimeZoneChanges) {
    DeviceClock::Hold(ToUtc(DateTime::Of(2026, 5, 4, 15)));
    clock->FreeEnergyClaim();
    const double wait = clock->ResetEnergyTimer->SecondsLeft();
    setenv("TZ", "UTC-1", 1);
    DeviceClock::RereadZone();
    EXPECT_EQ(clock->ResetEnergyTimer->SecondsLeft(), wait - 3600);
    for (const char* zone : {"UTC+8", "UTC"}) {  // The player travels to another time zone and back.
        setenv("TZ", zone, 1);
        DeviceClock::RereadZone();
        Away(0);
    }
    EXPECT_FALSE(clock->IsFreeEnergyThere()) << "once an opening";
}

// The date on the player's device was a month ahead, and is corrected.
TEST_F(MarketPlace, WaitsNoLongerThanUsualAfterAWrongDateIsCorrected) {
    constexpr int kMonth = 30 * 86400;
    Away(kMonth);
    clock->FreeEnergyClaim();
    Away(-kMonth);
    EXPECT_NEAR(clock->ResetMarketTimer->SecondsLeft(), GameData<ConstantsDataManager>()->MarketUpdateDelay, 2);
    ASSERT_TRUE(clock->ResetEnergyTimer->IsStarted);
    EXPECT_LT(clock->ResetEnergyTimer->SecondsLeft(), 86400);
    Pass(static_cast<int>(clock->ResetEnergyTimer->SecondsLeft()) + 1);
    EXPECT_TRUE(clock->IsFreeEnergyThere());
}

TEST_F(MarketPlace, SchedulesNotificationsForNewGoodsAndFreeEnergy) {
    LocalNotificationsService::SetManager(New<LocalNotifications>());
    const auto count = [](NotifyType type) {
        return std::ranges::count(LocalNotificationsService::Current()->Running(), type,
                                  &LocalNotifications::Notifier::Type);
    };
    Away(0);
    EXPECT_EQ(count(NotifyType::MarketRefreshComplete), 1);
    EXPECT_EQ(count(NotifyType::FreeEnergyRefreshComplete), 0) << "the first waits for ever";
    clock->FreeEnergyClaim();
    const auto openings = count(NotifyType::FreeEnergyRefreshComplete);
    EXPECT_GT(openings, 3);
    Away(0);
    EXPECT_EQ(count(NotifyType::FreeEnergyRefreshComplete), openings) << "each once";
    EXPECT_EQ(count(NotifyType::FreeEnergyTimeout), openings);
    LocalNotificationsService::SetManager(nullptr);
}

TEST_F(MarketPlace, LimitsHowOftenEachLotteryPrizeIsDrawn) {
    const auto lottery = GameData<LotteryDataManager>();
    const auto save = Saved<MarketSaveComponent>();
    save->CheckLottery();
    EXPECT_EQ(lottery->GetRewards(), (std::vector<CurrencyPair>{{"Energy", 25}})) << "the first one is certain";
    save->FirstEnergyClaimed = true;
    OrderedMap<std::string, int> won;
    for (int box = 0; box < 9; ++box) {
        save->Lottrery.push_back({box, lottery->GetRewards()});
        for (const auto& [name, amount] : save->Lottrery.back().Rewards) ++won[name + std::to_string(amount)];
    }
    EXPECT_LE(won["Energy45"], 1);
    EXPECT_LE(won["Coins60"], 2);
    EXPECT_LE(won["Energy20"], 3);
    EXPECT_EQ(won["Energy15"], won["Crystals2"] + won["Coins40"]) << "what needs more, gets more";

    Away(86400 - 60);
    Saved<MarketSaveComponent>()->CheckLottery();
    EXPECT_EQ(Saved<MarketSaveComponent>()->Lottrery.size(), 9U);
    Pass(120);
    Saved<MarketSaveComponent>()->CheckLottery();
    EXPECT_TRUE(Saved<MarketSaveComponent>()->Lottrery.empty());
}
}  // namespace
