// Faded pieces are no longer of use to the player: toys of a complete set, and seeds and beds of a retired crop (a crop
// that the player has given up). They look pale and can't merge. When the player taps a faded piece, a reward takes its
// place.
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
    virtual bool Check() const = 0;  // True if the piece is no longer of use to the player.
    bool IsFaded() const { return faded_; }
    Handle<RewardsStoreComponent> Rewards;

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    Pieces GetRewards() override;

protected:
    virtual void Listen() = 0;  // Connects Update() to all signals after which Check() may be true.
    void Update();
    Handle<Piece> ContextPiece() const { return piece_; }

private:
    Handle<Piece> piece_;
    bool faded_ = false;
};

class FadingPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<FadingPieceView>&) {}
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override;
    void UpdateView() override;
};

// Builds a bed whose crop has retired.
std::shared_ptr<Piece> BuildRetired(int type, BoardController& board);
void AddFading(PieceBuilders& builders);
