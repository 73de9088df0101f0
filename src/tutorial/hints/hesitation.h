// Shows arrows over pieces that the player should notice, but only when the player hesitates: after three seconds
// without a touch. The next touch removes the arrow. Only one arrow is shown at a time, and only over a visible piece.
// While a lesson or another hint shows an arrow, this class shows none.
#pragma once
#include "board/board_controller.h"
#include "views/hint_arrow.h"

class HesitationArrows : public Component<HesitationArrows>, public IECSSystem {  // A component of the board.
public:
    // Requests one arrow over this piece. Without `when`, the request expires after a minute. With `when`, the arrow is
    // shown as soon as `when` returns true. Replaces an earlier request for the same piece type.
    void Point(Piece& piece, const HintArrowOptions& options, std::function<bool(Piece&)> when = {});

    void OnRegisterEntity(ECSEntity& board) override;
    bool IsExecuteable() const override { return arrow_ || !requests_.empty(); }
    void Execute() override;

private:
    struct Request {
        int type;
        Handle<Piece> piece;
        HintArrowOptions options;
        std::function<bool(Piece&)> when;
        double since;
    };
    void Hide();
    bool IsBusy() const;
    bool IsSeen(const Piece& piece) const;
    void ShowOne();

    Handle<BoardController> board_;
    std::vector<Request> requests_;
    Handle<HintArrowView> arrow_;
    double touched_ = 0, looked_ = 0;
};
