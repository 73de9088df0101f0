// Red-cap helpers stand on the board with an hour of work in their caps. Dropped onto a building site one takes off as
// much of its time as he has, keeps the rest, and jumps out again; who has none left leaves his thread behind.
// He is no builder: he takes nobody's place.
#pragma once
#include "fields/field_def.h"
#include "pieces/piece_builders.h"
#include "pieces/worker_piece_board_observer.h"

struct HelpersChanged {};  // one has come, or a path leads to one now, or no more

class HelperComponent : public BaseWorkerPieceBoardObserver, public ISavedPart {
public:
    bool Use(BoardPosition position, bool isDrag) override;
    int Delay() const override { return delay_; }
    float Progress() const { return full_ > 0 ? static_cast<float>(delay_) / static_cast<float>(full_) : 1; }
    void ShowProgress() const;  // above him, once he has begun

    static bool CanWorkOn(const Piece& site);  // and a path leads there

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

private:
    void TellSites() const;
    Handle<Piece> piece_;
    int full_ = 0, delay_ = 0;  // seconds
};

void AddHelpers(PieceBuilders& builders);
