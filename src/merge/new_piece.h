// Brings a piece that stands nowhere yet, from a list in some window, onto a free cell.
#pragma once
#include "board/piece.h"
#include "merge/finger_tool.h"

class NewPieceComponent : public Component<NewPieceComponent, FingerTool> {
public:
    bool Take(int finger, int pieceType);  // false: another one is on its way

protected:
    Handle<BoardElementView> MakeView() override;
    void ShowWhether(BoardElementView& view, bool fits) override;
    bool Fits(BoardPosition cell) const override;
    bool Use(BoardPosition cell) override;
    void OnPut() override;

private:
    int type_ = -1;
    std::shared_ptr<Piece> shown_;  // in the player's hand; the one on the board is made anew
};
