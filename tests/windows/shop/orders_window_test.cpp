// Tests orders in the running game, from the order to the dish on the board, by tapping the buttons that the player
// sees.
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"
#include "support/opened_game.h"
#include "support/watcher.h"
#include "trade/customer.h"
#include "trade/orders_save.h"
#include "ui/list.h"

namespace {
struct OrdersWindowTest : testing::Test {
    OrdersWindowTest() {
        Drawing::screen = {1920, 1080};
        const auto profile = PlayedIsland();
        auto& there = *profile->Field()->GetComponent<FieldDefComponent>()->Pieces;
        there.push_back({{}, PieceType::NPC_A, {{22, 11, 1}}});
        std::erase_if(there.front().Positions, [](auto& at) { return at == BoardPosition{22, 11, 1}; });
        profile->Field()->GetComponent<OrdersSaveComponent>()->Orders.emplace().emplace_back().Deserialize(
            "RC_I,3000100,0,0,0,0,0");
        OpenGame(profile);
        Wait(1);
    }
    ~OrdersWindowTest() override { Touch::CancelAll(); }
    static void Tap(const char* button) {
        const auto& object =
            *Window()->Owner()->Find(std::string("panel/content/inset/tabOrders/#contentSelect/") + button);
        ASSERT_TRUE(object.IsActive()) << button;
        ::Tap(object);
        Wait(1.5);
    }
    static Handle<::Window> Window() { return UIService::Current()->GetShowed("OrdersWindow"); }
    static Handle<CustomerComponent> Host() { return CustomerComponent::Of(PieceType::NPC_A); }
    static int Dishes() {
        const auto& logic = *BoardService::Current()->FirstBoard()->BoardLogic();
        return logic.PositionsCache()->GetCountByType(PieceType::RC_I);
    }
};

TEST_F(OrdersWindowTest, CooksAnOrderAndPutsTheDishOnTheBoard) {
    UIService::Current()->ShowWindow("OrdersWindow");
    Wait(1);
    CurrencyHelper::Grant({{"PR_C5", 3}});
    Tap("btnComplete");
    ASSERT_EQ(Host()->Order->State(), OrderState::InProgress);
    EXPECT_EQ(CurrencyHelper::Balance("PR_C5"), 0);

    CurrencyHelper::Grant({{"Crystals", 100}});
    Tap("btnBuy");
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), 100) << "she still meant the button that was there";
    Wait(1.5);
    // The event OrderRush raises this when it chooses another customer.
    Host()->Order->OnChanged(OrderState::InProgress, OrderState::InProgress);
    EXPECT_FALSE(Window()->Owner()->Find("panel/content/inset/tabOrders/#contentSelect/btnComplete")->IsActive())
        << "it cooks on";
    Tap("btnBuy");
    ASSERT_EQ(Host()->Order->State(), OrderState::Complete);
    EXPECT_LT(CurrencyHelper::Balance("Crystals"), 100);

    Tap("btnComplete");
    EXPECT_FALSE(Window());
    EXPECT_FALSE(Host()->Order);
    EXPECT_EQ(Dishes(), 1);
}

TEST_F(OrdersWindowTest, BuysMissingIngredientsOnlyOnceAndCooks) {
    CurrencyHelper::Grant({{"PR_C5", 1}, {"Coins", 1000}});
    UIService::Current()->ShowWindow("OrdersWindow");
    Wait(1);
    const int coins = CurrencyHelper::Balance("Coins");
    Tap("btnComplete");
    const auto exchange = UIService::Current()->GetShowed("ExchangeWindow");
    ASSERT_TRUE(exchange);
    const auto buy = exchange->Owner()->Find("#buy")->Get<Button>();
    buy->OnClick(0);
    buy->OnClick(0);
    Wait(1);
    EXPECT_EQ(Host()->Order->State(), OrderState::InProgress);
    EXPECT_EQ(CurrencyHelper::Balance("PR_C5"), 0);
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), coins - 2 * GetPieceDef(PieceType::PR_C5)->ExchangePrice->Amount);
}

TEST_F(OrdersWindowTest, RemindsThePlayerOfFruitOnTheBoardBeforeSellingMore) {
    const auto says = [] {
        UIService::Current()->ShowWindow("OrdersWindow");
        Wait(1);
        Tap("btnComplete");
        const auto text =
            UIService::Current()->GetShowed("ExchangeWindow")->Owner()->Find("#message")->Get<Label>()->Text();
        UIService::Current()->CloseWindow("ExchangeWindow");
        UIService::Current()->CloseWindow("OrdersWindow");
        Wait(1);
        return text;
    };
    EXPECT_EQ(says(), LocalizationService::Get("window.exchange.ingredients.message"));
    auto& board = *BoardService::Current()->FirstBoard();
    auto& logic = *board.BoardLogic();
    const auto cell = logic.PositionsCache()->GetUnlockedPiecePositionsByType(PieceType::A1).front();
    logic.RemovePieceAt(cell);
    logic.AddPieceToBoard(cell.X, cell.Y, board.CreatePieceFromType(PieceType::PR_C5));
    EXPECT_EQ(says(), LocalizationService::Get("window.exchange.ingredients.lieAbout"));
}

TEST_F(OrdersWindowTest, CooksNothingWithoutIngredientsAndListsNewOrders) {
    UIService::Current()->ShowWindow("OrdersWindow");
    Wait(1);
    Tap("btnComplete");
    EXPECT_EQ(Host()->Order->State(), OrderState::Waiting);
    UIService::Current()->CloseWindow("ExchangeWindow");
    Host()->Order->SetState(OrderState::Complete);
    Host()->GetReward();
    Wait(1);
    UIService::Current()->CloseWindow("OrdersWindow");
    Wait(1);
    UIService::Current()->ShowWindow("OrdersWindow");
    Wait(1);
    const auto slips = Window()->Owner()->Find("panel/content/inset/tabOrders/#contentOrders")->Get<List>();
    EXPECT_EQ(slips->Size(), 0);
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::PR_C4);
    Host()->Cooldown->Complete();
    EXPECT_EQ(slips->Size(), 1);
}

TEST_F(OrdersWindowTest, TheOrdersButtonMarksReadyPossibleAndCookingDishes) {
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::PR_C4);
    const auto orders = GameData<OrdersDataManager>();
    const auto first = Host()->Order, second = orders->GetOrder(PieceType::NPC_B);
    ASSERT_TRUE(second);
    const auto marks = UIService::Current()
                           ->GetShowed("MainWindow")
                           ->Owner()
                           ->Find("bottomButtonsCanvasGroups/orderBaseButton/face/marks");
    const auto shown = [&](OrderState one, OrderState other) {
        first->SetState(one);
        second->SetState(other);
        Wait(0.5);
        std::string on;
        for (const auto& mark : marks->Children())
            if (mark->IsOn()) on += mark->name + ' ';
        return on;
    };
    using enum OrderState;
    EXPECT_EQ(shown(Waiting, Waiting), "");
    EXPECT_EQ(shown(InProgress, Waiting), "clock ");
    EXPECT_EQ(shown(InProgress, Enough), "exclamationMark ");
    EXPECT_EQ(shown(Enough, Complete), "exclamationMark markComplete ");
    EXPECT_EQ(shown(Complete, Enough), "markComplete ");
}

TEST_F(OrdersWindowTest, GivesAClaimedDishExactlyOnceIfTheGameReloads) {
    Host()->Order->SetState(OrderState::Complete);
    UIService::Current()->ShowWindow(OrdersModel{Host()->Order});
    Wait(1);
    const auto claim = Window()->Owner()->Find("panel/content/inset/tabOrders/#contentSelect/btnComplete");
    claim->Get<Button>()->OnClick(0);
    ReloadScene("main");
    Wait(1);
    RunUntilOpen();
    Wait(1);
    EXPECT_EQ(Dishes() + (Host()->Order && Host()->Order->State() == OrderState::Complete), 1);
}
}  // namespace
