// Dishes on the board: the thanks for a meal, tapped to be unwrapped. They never merge.
#pragma once
#include "pieces/piece_builders.h"
#include "world/rewards_store.h"

class OrderPieceComponent : public Component<OrderPieceComponent>, public IPieceBoardObserver, public IRewardsSource {
public:
    Handle<RewardsStoreComponent> Rewards;
    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece&) override { Rewards->InitInSave(position); }
    Pieces GetRewards() override;
    void OnRewardsPlaced(const std::vector<BoardPosition>& where) override;  // shows them, if they fly out of sight

private:
    Handle<Piece> piece_;
};

void AddDishes(PieceBuilders& builders);
