// Islanders on the board are customers. From time to time, each orders a dish, which is shown in a bubble above the
// islander. The player pays with the ingredients, the dish cooks, and a tap on the islander puts the finished dish onto
// the board.
#pragma once
#include "core/timer.h"
#include "pieces/piece_builders.h"
#include "trade/orders.h"

struct OrderSaveItem;

class CustomerComponent : public Component<CustomerComponent, ECSEntity>, public IPieceBoardObserver {
public:
    static std::vector<Handle<CustomerComponent>> All();  // All customers on the board.
    static Handle<CustomerComponent> Of(int customer);    // Finds a customer by piece type. Null if not on the board.

    Handle<::Order> Order;                   // Null if the customer has ordered nothing.
    Handle<TimerComponent> Timer, Cooldown;  // `Timer` runs while the dish cooks, `Cooldown` until the next order.
    Handle<Piece> ContextPiece() const { return piece_; }

    // True if the customer has no order and isn't waiting for the next one, because too many orders are open or because
    // orders are locked.
    bool IsIdle() const { return !Order && !Cooldown->IsStarted; }
    // Starts the wait for the next order. `since`: when the wait began, in Unix seconds. Empty: now.
    void RestartCooldown(std::optional<std::int64_t> since = {});
    void SetPaused(bool paused);  // Pauses both timers. Used while the piece is dragged.

    // Takes the ingredients from the player and starts to cook. If some are missing, offers to buy them first.
    void Cook();
    bool HasRoom() const;  // True if the board has a free cell for the dish.
    // Puts the finished dish onto the board and closes the order. Moves the camera if the dish is out of sight.
    void GetReward();
    // Closes the order if it isn't paid yet and needs a crop that the player has given up, see OrderDef::IsRetired().
    void ForgetRetired();

    std::optional<OrderSaveItem> Save() const;

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;

private:
    void Restore();
    void CreateOrder();
    void Exchange();
    void Close(bool isSilent);
    void UpdateView();
    Handle<Piece> piece_;
};

void AddCustomers(PieceBuilders& builders);
