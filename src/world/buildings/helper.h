// Red-caps: helpers on the board, each with an hour of building time. When the player drops a red-cap on a building
// site, the remaining work gets shorter. Then the red-cap jumps out again with the rest of the hour, or leaves a piece
// of thread if the hour is used up. No builder is needed.
#pragma once
#include "fields/field_def.h"
#include "pieces/piece_builders.h"
#include "pieces/worker_piece_board_observer.h"

// Raised when a red-cap is added, or when the path to a red-cap opens or closes. Building sites then update their
// marks.
struct HelpersChanged {};

class HelperComponent : public BaseWorkerPieceBoardObserver, public ISavedPart {
public:
    bool Use(BoardPosition position, bool isDrag) override;
    int Delay() const override { return delay_; }
    float Progress() const { return full_ > 0 ? static_cast<float>(delay_) / static_cast<float>(full_) : 1; }
    void ShowProgress() const;  // Shows a bar with the time left, unless the red-cap is unused.

    static bool CanWorkOn(const Piece& site);  // True if the site is unfinished, and a path leads to it.

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

private:
    void NotifySites() const;
    Handle<Piece> piece_;
    int full_ = 0, delay_ = 0;  // In seconds. `delay_`: the time left.
};

void AddHelpers(PieceBuilders& builders);
