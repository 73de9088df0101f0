// Component of a fog piece, which covers all cells of the fog. Shows the conditions, takes the payment and clears the
// fog.
//
// While a level or a piece is missing, the fog shows padlocks. Once only lamplight is missing, it shows a bar with the
// price. If there is no price, a speech bubble only asks whether to clear the fog. Only cleared fogs are saved.
#pragma once
#include "board/multicellular_piece_board_observer.h"
#include "fields/fog_panels.h"
#include "fields/fogs_data_manager.h"

class FogPieceView;
class ViewDefinitionComponent;

class FogObserver : public MulticellularPieceBoardObserver, public IFogObserver, public IPaidInParts {
public:
    FogObserver() : MulticellularPieceBoardObserver({}) {}

    const FogsDataManager::Fog& Def() const { return def_; }  // Null if the table has no fog here.
    BoardPosition Key() const { return RealPosition().SetZ(0); }
    Handle<Piece> ItsPiece() const { return piece_; }

    int Price() const override { return def_ ? def_->Price.Amount : 0; }
    int AlreadyPaid() const override { return paid_; }
    bool CanBeFilled() const { return paid_ < Price(); }
    void Filling();  // Call after the price was paid: fills the bar, then clears the fog.
    bool IsOpening() const override { return removed_ || (!CanBeFilled() && Price() > 0); }

    bool CanBeReached() const override;
    bool CanBeCleared() const override;  // True if all conditions are met. Lamplight may be missing.
    bool IsActive() const override;
    Handle<LockView> Lock() const { return lock_; }  // The padlocks. Null if they aren't shown.
    void UpdateResource(int offset = 0) override;

    void Open() override;
    bool IsRemoved() const { return removed_; }
    void UpdateOffer() override;
    // Moves the camera to the fog, unless the player sees the middle of the fog already. `is_asked`: the player has
    // tapped the fog, so the camera moves at once. Otherwise it waits a moment, and doesn't move while the board is
    // loading.
    void MoveCameraHere(bool is_asked) const;

    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;
    BoardPosition GetPointInMask(BoardPosition position, BoardPosition cell) const override {
        return cell.SetZ(position.Z);  // Mask() contains cells of the board, not offsets.
    }

private:
    Handle<FogsDataManager> Fogs() const { return GameData<FogsDataManager>(); }
    FogPieceView* View() const;
    void ShowLock();
    void HideLock(bool focus);
    void AskToOpen();
    void ShowPrice();
    void Pay();
    void ToggleHighlight(bool enabled);  // Lights up the fog, as a sign that the player can clear it.

    FogsDataManager::Fog def_;
    Handle<Piece> piece_;
    Handle<LockView> lock_;
    int paid_ = 0;
    bool removed_ = false;
};
