// A fog on the board: one piece over all its cells. It keeps what was paid, shows what it waits for, and opens.
//
// What the player sees follows from its conditions: padlocks while a level or a friend is missing; a bar of lamplight
// once it can be paid for; a question when it costs nothing. Nothing of this is saved but the opening.
#pragma once
#include "board/multicellular_piece_board_observer.h"
#include "fields/fog_panels.h"
#include "fields/fogs_data_manager.h"

class FogPieceView;
class ViewDefinitionComponent;

class FogObserver : public MulticellularPieceBoardObserver, public IFogObserver, public IPaidInParts {
public:
    FogObserver() : MulticellularPieceBoardObserver({}) {}

    const FogsDataManager::Fog& Def() const { return def_; }  // none: an idle piece, where no fog is
    BoardPosition Key() const { return RealPosition().SetZ(0); }
    Handle<Piece> ItsPiece() const { return piece_; }

    int Price() const override { return def_ ? def_->Price.Amount : 0; }
    int AlreadyPaid() const override { return paid_; }
    bool CanBeFilled() const { return paid_ < Price(); }
    void Filling();  // the whole price was paid
    bool IsOpening() const override { return removed_ || (!CanBeFilled() && Price() > 0); }

    bool CanBeReached() const override;
    bool CanBeCleared() const override;              // all but the price is there
    bool IsActive() const override;                  // a tap is answered
    Handle<LockView> Lock() const { return lock_; }  // the padlocks, while something is missing
    void UpdateResource(int offset = 0) override;

    void Open() override;
    bool IsRemoved() const { return removed_; }
    void UpdateOffer() override;
    // Unless the player sees its middle, or the board is only being set up. Who asked for it by a tap is led there at
    // once.
    void MoveCameraHere(bool is_asked) const;

    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;
    BoardPosition GetPointInMask(BoardPosition position, BoardPosition cell) const override {
        return cell.SetZ(position.Z);  // fogs list their cells as they are
    }

private:
    Handle<FogsDataManager> Fogs() const { return GameData<FogsDataManager>(); }
    FogPieceView* View() const;
    void ShowLock();
    void HideLock(bool focus);
    void AskToOpen();
    void ShowPrice();
    void Pay();
    void ToggleHighlight(bool enabled);  // the player has enough for it

    FogsDataManager::Fog def_;
    Handle<Piece> piece_;
    Handle<LockView> lock_;
    int paid_ = 0;
    bool removed_ = false;
};
