// Silver mist: one piece for each covered cell. Silver light is spent on mists automatically. When the full price of a
// mist is paid, the piece under it appears.
#pragma once
#include "board/piece_board_observer.h"
#include "fields/fog_panels.h"
#include "fields/mists_data_manager.h"
#include "pieces/piece_builders.h"
#include "render/piece_board_element_view.h"

class MistObserver : public Component<MistObserver>, public IPieceBoardObserver, public IPaidInParts {
public:
    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;

    int Price() const override { return def_ ? def_->Price.Amount : 0; }
    int AlreadyPaid() const override;  // From the save.
    bool IsFull() const { return def_ && AlreadyPaid() >= Price(); }
    void Fill(int amount);
    void ShowProgress();  // Updates the progress bar. The cheapest mist never shows one.
    bool Open();          // Returns false if the mist is opening already.

private:
    const MistDef* def_ = nullptr;
    Handle<Piece> piece_;
    bool is_cheapest_ = false, is_opening_ = false;
};

class MistPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<MistPieceView>& f);
    void Init(BoardRenderer& context, Piece& piece) override;
    using PieceBoardElementView::Init;
    void UpdateBorder();
    void ToggleLockView(bool) override {}
    void SyncRendererLayers(BoardPosition) override {}

protected:
    void ResetViewOnDestroy() override;

private:
    Handle<SpriteRenderer> puff_;
};

class MistPieceBuilder : public GenericPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& board) const override;

protected:
    void AddMatchableComponent(Piece&) const override {}
};
