// Pieces that have lost their use fade: seeds and beds of a crop that has retired, toys of a set that is complete. They
// merge no more, and turn into something else as soon as the player takes it.
#pragma once
#include "board/piece.h"
#include "board/piece_board_observer.h"
#include "pieces/piece_builders.h"
#include "render/piece_board_element_view.h"
#include "world/rewards_store.h"

class FadingComponent : public Component<FadingComponent, ECSEntity>,
                        public IPieceBoardObserver,
                        public IRewardsSource {
public:
    virtual bool Check() const = 0;  // has it lost its use?
    bool IsFaded() const { return faded_; }
    Handle<RewardsStoreComponent> Rewards;

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    Pieces GetRewards() override;

protected:
    virtual void Listen() = 0;  // to whatever may change the answer
    void Update();
    Handle<Piece> ContextPiece() const { return piece_; }

private:
    Handle<Piece> piece_;
    bool faded_ = false;
};

// Faded pieces look pale.
class FadingPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<FadingPieceView>&) {}
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override;
    void UpdateView() override;
};

std::shared_ptr<Piece> BuildRetired(int type, BoardController& board);  // of a crop that may retire, or has
void AddFading(PieceBuilders& builders);
