// Lets a finger drag a new piece from a list in a window onto a free cell, as the developer tools do.
#pragma once
#include "board/piece.h"
#include "merge/finger_tool.h"

class NewPieceComponent : public Component<NewPieceComponent, FingerTool> {
public:
    bool Take(int finger, int pieceType);  // False if another piece is being dragged.

protected:
    Handle<BoardElementView> MakeView() override;
    void ShowUsable(BoardElementView& view, bool fits) override;
    bool Fits(BoardPosition cell) const override;
    bool Use(BoardPosition cell) override;
    void OnPut() override;

private:
    int type_ = -1;
    std::shared_ptr<Piece> shown_;  // The piece shown under the finger. A drop creates another one for the board.
};
