// Tests the orders of islanders: what they order, how dishes are cooked, and that each dish is handed out once. Away()
// saves the game and loads it again after some time.
#include "trade/orders.h"
#include <gtest/gtest.h>
#include "board/board_events.h"
#include "board/empty_cells_finder.h"
#include "core/data_mapper.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "fields/test_field.h"
#include "pieces/touch_reaction.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "trade/customer.h"
#include "trade/orders_save.h"

namespace {
using enum PieceType::Id;

using OrdersTables = TestTables<LevelsDataManager, ConstantsDataManager, OrdersDataManager>;

class Kitchen : public testing::Test {
protected:
    void SetUp() override {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        PurseService::SetManager(New<Purse>());
        Open(DefaultProfileBuilder::Create());
        cell = field->Logic().EmptyCellsFinder()->FindNear({20, 13, 1}, 1).at(0);
        field->Put(NPC_A, cell.X, cell.Y);
        Pass(1);
    }
    void TearDown() override {
        field.reset();
        PurseService::SetManager(nullptr);
        DeviceClock::Release();
    }
    void Open(const std::shared_ptr<UserProfile>& profile) {
        field.emplace(profile);
        GameDataService::Current()->Add<CodexDataManager>()->OnPieceBuilded(PR_C4);
    }
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.25) {
            DeviceClock::Step(TimeSpan::Of(0.25));
            Frame::Step(0.25);
        }
    }
    void Away(int seconds) {
        const auto saved = field->SaveAndLoad();
        Tween::KillAll();
        field.reset();
        DeviceClock::Step(TimeSpan::Of(seconds));
        Open(saved);
        Pass(1);
    }
    Handle<CustomerComponent> Host() const { return CustomerComponent::Of(NPC_A); }
    OrderState State() const { return Host()->Order->State(); }
    void WaitForOrder() const {
        Pass(Host()->Cooldown->Delay + 1);
        ASSERT_TRUE(Host()->Order);
    }
    int Count(int type) const { return static_cast<int>(field->CellsOf(type).size()); }
    static OrdersDataManager& Orders() { return *GameData<OrdersDataManager>(); }

    std::optional<TestFieldWith<OrdersTables>> field;
    BoardPosition cell;
};

TEST_F(Kitchen, CooksADishAndHandsItOutOnce) {
    int closed = 0;  // Number of ClosePieceUI events.
    const auto count = [&] { field->board->Events().On<ClosePieceUI>().Connect(Always{[&] { ++closed; }}); };
    count();
    WaitForOrder();
    EXPECT_EQ(closed, 0) << "she may just be answering one";
    EXPECT_EQ(Host()->Order->Def.Uid, "RC_I") << "what the first level asks for";
    EXPECT_EQ(State(), OrderState::Waiting);
    CurrencyHelper::Grant({{"PR_C5", 4}});
    EXPECT_EQ(State(), OrderState::Enough);
    CurrencyHelper::Spend({"PR_C5", 2});
    EXPECT_EQ(State(), OrderState::Waiting);
    CurrencyHelper::Grant({{"PR_C5", 2}});
    Away(10);
    EXPECT_EQ(State(), OrderState::Enough);

    Host()->Cook();
    Host()->Cook();
    EXPECT_EQ(CurrencyHelper::Balance("PR_C5"), 1);
    Away(Host()->Timer->Delay / 2);
    EXPECT_EQ(State(), OrderState::InProgress);
    // The game is left while the player drags the islander.
    Host()->SetPaused(true);
    Away(0);
    EXPECT_EQ(State(), OrderState::InProgress);
    Away(Host()->Timer->Delay / 2);
    EXPECT_EQ(State(), OrderState::Complete);
    Away(0);
    EXPECT_EQ(State(), OrderState::Complete);

    int served = 0;
    field->board->Events().On<OrderCompleted>().Connect(Always{[&] { ++served; }});
    count();
    field->hand->Tap(cell);
    EXPECT_GT(closed, 0);
    field->hand->Tap(cell);
    Pass(0.25);
    EXPECT_EQ(served, 1);
    EXPECT_FALSE(Host()->Order);
    EXPECT_TRUE(Host()->Cooldown->IsStarted);
    Away(0);
    ASSERT_EQ(Count(RC_I), 1) << field->Picture();
    EXPECT_FALSE(Host()->Order);

    const int light = Count(Mana1), coins = Count(Soft2);
    field->hand->Tap(field->CellsOf(RC_I).at(0));
    Pass(0.25);
    Away(0);
    EXPECT_EQ(Count(RC_I), 1) << "it still holds what will stand in its place";
    field->hand->Tap(field->CellsOf(RC_I).at(0));
    Pass(1);
    EXPECT_EQ(Count(Mana1), light + 3) << field->Picture();
    EXPECT_EQ(Count(Soft2), coins + 1);
    EXPECT_EQ(Count(RC_I), 0);
}

TEST_F(Kitchen, TheTimeUntilTheNextOrderPassesWhileTheGameIsClosed) {
    const int delay = Host()->Cooldown->Delay;
    Pass(delay / 2);
    Away(0);
    EXPECT_NEAR(Host()->Cooldown->PassedSeconds(), delay / 2, 3);
    Away(delay / 2);
    ASSERT_TRUE(Host()->Order) << "he was hungry before she came back";

    Orders().RemoveOrder(*Host()->Order, true);
    Host()->Order = nullptr;
    Host()->RestartCooldown();
    Away(-3600);
    EXPECT_NEAR(Host()->Cooldown->SecondsLeft(), delay, 2) << "no longer than ever, though the clock was set back";
}

TEST_F(Kitchen, CountsFruitThatThePlayerCollectsFromTheBoard) {
    WaitForOrder();
    CurrencyHelper::Grant({{"PR_C5", 2}});
    const auto at = field->Logic().EmptyCellsFinder()->FindNear(cell, 1).at(0);
    field->Put(PR_C5, at.X, at.Y);
    Pass(0.25);
    field->hand->Tap(at);
    field->hand->Tap(at);
    Pass(0.25);
    EXPECT_EQ(CurrencyHelper::Balance("PR_C5"), 3);
    EXPECT_EQ(Count(PR_C5), 0);
    EXPECT_EQ(State(), OrderState::Enough);
}

TEST_F(Kitchen, KeepsAFinishedDishUntilTheBoardHasRoom) {
    WaitForOrder();
    Host()->Order->SetState(OrderState::Complete);
    const auto free = field->Logic().EmptyCellsFinder()->FindNear(cell, 10000);
    for (const auto& at : free) field->Put(B1, at.X, at.Y);
    field->hand->Tap(cell);
    Pass(0.25);
    EXPECT_EQ(State(), OrderState::Complete);
    field->Logic().RemovePieceAt(free[0]);
    field->hand->Tap(cell);
    Pass(0.25);
    EXPECT_EQ(Count(RC_I), 1);
}

TEST_F(Kitchen, IslandersOrderDifferentDishesThatThePlayerCanCook) {
    const auto orders = [](int customer) { return Orders().GetOrder(customer); };
    EXPECT_EQ(orders(NPC_A)->Def.Uid, "RC_I") << "as the level wants it";
    ProfileService::Current()->CurrentProfile()->GetStorageItem("Level").Amount = 12;
    GameData<LevelsDataManager>()->Reload();
    GameData<CodexDataManager>()->OnPieceBuilded(PR_A4);
    CurrencyHelper::Grant({{"PR_C5", 5}});
    EXPECT_EQ(orders(NPC_B)->Def.Uid, "RC_J") << "what can be cooked now";
    std::set<std::string> others;
    for (const int customer : {NPC_C, NPC_D}) others.insert(orders(customer)->Def.Uid);
    EXPECT_EQ(others, (std::set<std::string>{"RC_A", "RC_D"}));
    EXPECT_FALSE(Orders().HasRoom());
    EXPECT_FALSE(orders(NPC_E));
    Pass(Host()->Cooldown->Delay + 1);
    EXPECT_FALSE(Host()->Order) << "he waits until another one is served";
    EXPECT_FALSE(Host()->Cooldown->IsStarted);
    Orders().RemoveOrder(*Orders().OrderOf(NPC_D), true);
    EXPECT_TRUE(Host()->Cooldown->IsStarted);
}

TEST_F(Kitchen, DropsOrdersAtTheStartIfTheirFruitCanNoLongerBeGrown) {
    WaitForOrder();
    const auto before = ObstaclesDataManager::CheckProductionDead;
    ObstaclesDataManager::CheckProductionDead = [](int piece) { return piece / 100 == PR_C1 / 100; };
    Away(1);
    EXPECT_FALSE(Host()->Order);
    EXPECT_TRUE(Orders().Orders().empty());
    ObstaclesDataManager::CheckProductionDead = before;
}

TEST_F(Kitchen, ServesPaidOrdersEvenIfTheirRecipeWasMissingForAWhile) {
    static std::string table;
    const auto away_without_it = [this](const char* path) {
        table = path;
        HybridConfigDataMapper::Updated = [](const std::string& asked) -> std::unique_ptr<IDataMapper> {
            if (asked != table) return nullptr;
            return std::make_unique<JsonStringDataMapper>(R"([{"Uid": "RC_J", "Index": 1}])");
        };
        Away(0);
        HybridConfigDataMapper::Updated = nullptr;
    };
    WaitForOrder();
    CurrencyHelper::Grant({{"PR_C5", 3}});
    Host()->Cook();
    away_without_it("configs/levels.data");
    ASSERT_TRUE(Host()->Order);
    EXPECT_EQ(State(), OrderState::InProgress);

    ProfileService::Current()->CurrentProfile()->GetStorageItem("Level").Amount = 12;
    away_without_it("configs/orders.data");
    WaitForOrder();
    away_without_it("configs/orders.data");
    ASSERT_TRUE(Host()->Order);
    EXPECT_EQ(Host()->Order->Def.Uid, "RC_J") << "he would wait for ever, should it be gone for good";
    EXPECT_EQ(State(), OrderState::Enough);
    Away(0);
    ASSERT_TRUE(Host()->Order);
    EXPECT_EQ(Host()->Order->Def.Uid, "RC_I");
    EXPECT_EQ(State(), OrderState::Complete);

    away_without_it("configs/orders.data");
    WaitForOrder();
    Host()->Cook();
    Pass(1);
    for (const char* dish : {"RC_J", "RC_I"}) {
        Away(0);
        Away(0);
        ASSERT_TRUE(Host()->Order);
        EXPECT_EQ(Host()->Order->Def.Uid, dish) << "both are paid";
        EXPECT_EQ(State(), OrderState::Complete);
        Host()->GetReward();
        Pass(1);
    }
    Away(0);
    EXPECT_FALSE(Host()->Order);
}

// The present of a letter is saved at once, also while the player is leaving an island and its board is already gone.
TEST_F(Kitchen, KeepsSavedOrdersIfTheGameIsSavedWithoutABoard) {
    WaitForOrder();
    CurrencyHelper::Grant({{"PR_C5", 3}});
    Host()->Cook();
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    BoardService::Current()->Cleanup();
    Away(0);
    ASSERT_TRUE(Host()->Order);
    EXPECT_EQ(State(), OrderState::InProgress);
}

TEST_F(Kitchen, KeepsSavedOrdersAndDishesIfTheRecipesAreMissing) {
    WaitForOrder();
    const auto save = Saved<OrdersSaveComponent>();
    save->Collect();
    ASSERT_EQ(save->Orders->size(), 1U);
    GameDataService::Current()->Remove<OrdersDataManager>();
    save->Collect();
    EXPECT_EQ(save->Orders->size(), 1U);
    OrderSaveItem item;
    EXPECT_FALSE(item.Deserialize("RC_I,3000100,2,1,0,5"));
    ASSERT_TRUE(item.Deserialize("RC_I,3000100,2,1,0,5,6"));
    EXPECT_EQ(item.Serialize(), "RC_I,3000100,2,1,0,5,6");

    const auto at = field->Logic().EmptyCellsFinder()->FindNear(cell, 1).at(0);
    field->Put(RC_I, at.X, at.Y)->GetComponent<TouchReactionComponent>()->Touch(at);
    Pass(1);
    EXPECT_EQ(Count(RC_I), 1) << "nor a dish";
}
}  // namespace
