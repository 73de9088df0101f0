// Dishes: the pieces that the player gets for orders. A tap on a dish replaces it with the rewards of its recipe.
// Dishes never merge.
#pragma once
#include "pieces/piece_builders.h"
#include "world/rewards_store.h"

class OrderPieceComponent : public Component<OrderPieceComponent>, public IPieceBoardObserver, public IRewardsSource {
public:
    Handle<RewardsStoreComponent> Rewards;
    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece&) override { Rewards->InitInSave(position); }
    Pieces GetRewards() override;
    // If the rewards land outside the screen, moves the camera to them.
    void OnRewardsPlaced(const std::vector<BoardPosition>& where) override;

private:
    Handle<Piece> piece_;
};

void AddDishes(PieceBuilders& builders);
