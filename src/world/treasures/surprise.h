// Surprises: pieces on the islands of events that release other pieces. A surprise that comes from a merge or from
// another piece releases its pieces once, as soon as it has landed. Then it stays on the board, and can be merged into
// a surprise that releases more.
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
    Pieces GetRewards() override;  // Empty except on the islands of events.

private:
    void LetOut();
    Handle<Piece> piece_;
};

void AddSurprises(PieceBuilders& builders);
