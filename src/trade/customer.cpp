#include "trade/customer.h"
#include "board/board_actions.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/haptic_feedback.h"
#include "core/local_notifications.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/exchange.h"
#include "merge/scatter_actions.h"
#include "pieces/pieces_data_manager.h"
#include "progress/levels.h"
#include "render/board_renderer.h"
#include "render/queued_camera.h"
#include "trade/customer_view.h"
#include "trade/orders_save.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/taps.h"

using enum OrderState;

// ---- finding customers

std::vector<Handle<CustomerComponent>> CustomerComponent::All() {
    std::vector<Handle<CustomerComponent>> all;
    const auto board = FirstBoard();
    if (!board) return all;
    const auto& logic = *board->BoardLogic();
    for (const auto& cell : logic.PositionsCache()->GetPiecePositionsByFilter(PieceTypeFilter::Character)) {
        const auto piece = logic.GetPieceAt(cell);
        if (const auto customer = piece ? piece->GetComponent<CustomerComponent>() : nullptr) all.push_back(customer);
    }
    return all;
}
Handle<CustomerComponent> CustomerComponent::Of(int customer) {
    for (const auto& one : All())
        if (one->piece_->PieceType() == customer) return one;
    return nullptr;
}

void CustomerComponent::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    Timer = piece.Add<TimerComponent>();
    Timer->OnComplete.Connect(this, [this] {
        if (Order && Order->State() == InProgress) Order->SetState(Complete);
    });
    LocalNotificationsService::Register(Timer, NotifyType::OrderComplete);
    Cooldown = Add<TimerComponent>();
    Cooldown->OnComplete.Connect(this, &CustomerComponent::CreateOrder);
}
void CustomerComponent::OnAddToBoard(BoardPosition, Piece&) { Restore(); }

// ---- ordering

void CustomerComponent::RestartCooldown(std::optional<std::int64_t> since) {
    const auto levels = GameData<LevelsDataManager>();
    Cooldown->Delay = levels ? levels->Current().OrdersDelay : 0;
    if (since) Cooldown->Start(*since);
    else Cooldown->Start();
    MarkUnsaved();
}
void CustomerComponent::CreateOrder() {
    const auto orders = GameData<OrdersDataManager>();
    if (Order || !orders) return;
    Order = orders->GetOrder(piece_->PieceType());
    if (!Order) {
        if (orders->HasRoom()) RestartCooldown();  // If the player couldn't cook any dish, try again later.
        return;
    }
    PlaySound(SoundId::OrderAppear);
    Timer->Delay = Order->Def.Delay;
    Order->Check();
    UpdateView();
    if (const auto rush = OrderRushService::Current()) rush->SelectCustomer();
}
void CustomerComponent::SetPaused(bool paused) { Timer->IsPaused = Cooldown->IsPaused = paused; }

// ---- cooking

void CustomerComponent::Cook() {
    if (!Order || (Order->State() != Waiting && Order->State() != Enough)) return;
    if (!Order->Def.Missing().empty()) return Exchange();
    if (!CurrencyHelper::Purchase(Currency::Order, 1, Order->Def.Prices)) return;
    Timer->Delay = Order->Def.Delay;
    Timer->Start();
    Order->SetState(InProgress);
    if (const auto orders = GameData<OrdersDataManager>()) orders->UpdateOrders();
}

// Offers to buy all missing ingredients at once. The price is in the currency of the first ingredient that has a price.
void CustomerComponent::Exchange() {
    const auto missing = Order->Def.Missing();
    std::optional<CurrencyPair> price;
    for (const auto& [ingredient, amount] : missing) {
        const auto* def = GetPieceDef(PieceType::Parse(ingredient));
        if (!def || !def->ExchangePrice) continue;
        if (!price) price = {def->ExchangePrice->Currency, 0};
        price->Amount += amount * def->ExchangePrice->Amount;
    }
    const auto buy = [this, missing, price] {
        if (!price || !CurrencyHelper::Buy(missing, *price)) return;
        PlaySound(SoundId::TimeBoost);
        AnalyticsService::Current()->SendPurchase("buy_ingredients", "item1", {*price}, {});
        Cook();
    };
    const auto ui = UIService::Current();
    if (ui->Exists(::Exchange::kWindow)) ui->ShowWindow(::Exchange{missing, price, {this, buy}});
    else CurrencyHelper::IsCanPurchase(Order->Def.Prices, true);  // Tells the player what is missing.
}

// ---- handing out the dish

bool CustomerComponent::HasRoom() const {
    return piece_->Board()->BoardLogic()->EmptyCellsFinder()->CheckFreeSpaceNearPositionHard(piece_->CachedPosition(),
                                                                                             1);
}
void CustomerComponent::GetReward() {
    if (!Order || Order->State() != Complete) return;
    const int dish = Order->Dish(), customer = piece_->PieceType();
    const auto eject = New<EjectionPieceAction>();
    eject->From = piece_->CachedPosition();
    eject->Pieces = {{dish, 1}};
    eject->OnNoRoom = [](const EjectionPieceAction::Pieces_& rest) {
        for (const auto& [type, count] : rest) CurrencyHelper::Grant({{PieceType::Parse(type), count}});
    };
    eject->OnSuccess = [dish, customer](const std::vector<BoardPosition>& where) {
        QueuedCamera::ShowRewards(where);
        if (const auto rush = OrderRushService::Current()) rush->OnDishGiven(dish, customer, where);
    };
    piece_->Board()->ActionExecutor()->AddAction(eject);
    const auto view = piece_->Board()->GetComponent<BoardRenderer>()->GetElementAt(piece_->CachedPosition());
    if (auto* islander = dynamic_cast<CustomerPieceView*>(view.Get())) islander->StartRewardAnimation();
    Close(false);
}
void CustomerComponent::ForgetRetired() {
    if (Order && (Order->State() == Waiting || Order->State() == Enough) && Order->Def.IsRetired()) Close(true);
}
void CustomerComponent::Close(bool isSilent) {
    const auto order = Share(std::exchange(Order, nullptr).Get());
    order->SetState(Reward);
    if (const auto orders = GameData<OrdersDataManager>()) orders->RemoveOrder(*order, isSilent);
    UpdateView();
}

// ---- the bubble above the customer

void CustomerComponent::UpdateView() {
    auto& views = ViewDefinitionComponent::Of(*piece_);
    constexpr int kPinned = -1, kMayGo = 1;
    if (!Order) {
        if (const auto bubble = views.GetView<UIBoardView>(ViewType::OrderBubble)) {
            bubble->SetPriority(kMayGo);
            bubble->Change(false);
        }
        return;
    }
    const auto bubble = views.AddView(ViewType::OrderBubble);
    if (!bubble) return;
    bubble->SetPriority(kPinned);
    if (!bubble->IsShow()) bubble->Change(true);
}

// ---- saving

void CustomerComponent::Restore() {
    const auto orders = GameData<OrdersDataManager>();
    if (!orders) return;
    const int type = piece_->PieceType();
    Order = orders->OrderOf(type);
    const auto save = Saved<OrdersSaveComponent>();
    if (!Order) {
        if (!orders->CheckStart()) return;
        if (save && save->Thinking.contains(type)) RestartCooldown(save->Thinking.at(type));
        else RestartCooldown();
        return;
    }
    Timer->Delay = Order->Def.Delay;
    if (save && save->Orders)
        for (const auto& item : *save->Orders) {
            if (item.Customer != type || item.Id != Order->Def.Uid) continue;
            if (item.IsStart) Timer->Start(item.StartTime);
            if (item.IsStartCooldown) Cooldown->Start(item.CooldownTime);
            Order->SetState(item.State == InProgress && !item.IsStart ? Complete : item.State);
            // Ignore further entries, which may be other orders of the same dish.
            break;
        }
    Order->Check();
    UpdateView();
    ForgetRetired();
}
std::optional<OrderSaveItem> CustomerComponent::Save() const {
    if (!Order) return std::nullopt;
    return OrderSaveItem{Order->Def.Uid,      piece_->PieceType(),    Order->State(),           Timer->IsStarted,
                         Cooldown->IsStarted, Timer->StartTimeLong(), Cooldown->StartTimeLong()};
}

// ---- taps

namespace {
// Called when a customer is tapped. Hands out the dish if it is ready. Returns true if the tap should open the window
// of orders.
bool OpensOrdersWindow(Piece& piece) {
    const auto orders = GameData<OrdersDataManager>();
    const auto customer = piece.GetComponent<CustomerComponent>();
    if (orders && orders->Locker()->IsLocked())
        Taps::Say(piece, LocalizationService::Get("common.message.unavailable.orders"));
    else if (customer && customer->Order && customer->Order->State() != Complete) return true;
    else if (customer && customer->Order) {
        if (customer->HasRoom()) {
            PlaySound(SoundId::OrderClaim);
            HapticFeedback::OrderClaim();
            customer->GetReward();
        } else HintLine::AddNoFreeSpaceError();
    } else if (customer) HintLine::AddError("message.tap.islander");
    return false;
}

class CustomerPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<CustomerComponent>());
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(
            std::vector{Tap{[](Piece& tapped) {
                return bool(
                    UIService::Current()->ShowWindow(OrdersModel{tapped.GetComponent<CustomerComponent>()->Order}));
            }}},
            0, OpensOrdersWindow));
        return piece;
    }
    void AddMatchableComponent(Piece&) const override {}
};
}  // namespace

void AddCustomers(PieceBuilders& builders) {
    const auto customer = std::make_shared<CustomerPieceBuilder>();
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Character)) builders[type] = customer;
}
