// Surprises of an event's island. One that a merge or another piece has just made lets its pieces out as soon as it has
// landed; it stays, and merges into one that holds more.
#pragma once
#include "board/piece_board_observer.h"
#include "pieces/piece_builders.h"
#include "world/rewards_store.h"

class SpawnPieceBoardObserver : public Component<SpawnPieceBoardObserver>,
                                public IPieceBoardObserver,
                                public IRewardsSource {
public:
    Handle<RewardsStoreComponent> Rewards;

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    Pieces GetRewards() override;  // of the island that is played; none at home

private:
    void LetOut();
    Handle<Piece> piece_;
};

void AddSurprises(PieceBuilders& builders);
