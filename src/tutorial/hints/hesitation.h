// Arrows that nobody asked for. They wait until the player hesitates, come one at a time and only over what she sees,
// and go as soon as she goes on. None comes while another arrow points somewhere, as in a lesson.
#pragma once
#include "board/board_controller.h"
#include "views/hint_arrow.h"

class Hesitation : public Component<Hesitation>, public IECSSystem {  // of the board
public:
    // Once: within a minute, or as soon as `when` holds. Of each type the last piece counts.
    void Point(Piece& piece, const HintArrowOptions& options, std::function<bool(Piece&)> when = {});

    void OnRegisterEntity(ECSEntity& board) override;
    bool IsExecuteable() const override { return arrow_ || !wishes_.empty(); }
    void Execute() override;

private:
    struct Wish {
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
    std::vector<Wish> wishes_;
    Handle<HintArrowView> arrow_;
    double touched_ = 0, looked_ = 0;
};
