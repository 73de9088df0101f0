// An islander on the board is a customer: he thinks for a while, then orders a dish, which a bubble above him shows.
// The player pays the ingredients, he cooks, and hands it out.
#pragma once
#include "core/timer.h"
#include "pieces/piece_builders.h"
#include "trade/orders.h"

struct OrderSaveItem;

class CustomerComponent : public Component<CustomerComponent, ECSEntity>, public IPieceBoardObserver {
public:
    static std::vector<Handle<CustomerComponent>> All();  // who stand on the board
    static Handle<CustomerComponent> Of(int customer);    // by type

    Handle<::Order> Order;                   // none while he thinks
    Handle<TimerComponent> Timer, Cooldown;  // the dish cooks; he thinks
    Handle<Piece> ContextPiece() const { return piece_; }

    bool IsIdle() const { return !Order && !Cooldown->IsStarted; }  // he waits until others have been served
    void RestartCooldown(std::optional<std::int64_t> since = {});   // none: now
    void SetPaused(bool paused);                                    // while his piece is on its way

    // Pays and begins to cook. Where something is missing, offers to buy it first.
    void Cook();
    bool HasRoom() const;  // next to him, for the dish
    void GetReward();      // hands it out; the camera goes there, where it is out of sight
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
