// The broom removes pieces. The player drags the broom from the main screen onto a piece and confirms; this costs
// nothing. Meanwhile all removable pieces glow, and the others are half transparent.
#pragma once
#include "board/piece.h"
#include "merge/finger_tool.h"

class BroomComponent : public Component<BroomComponent, FingerTool> {
public:
    bool Take(int finger) { return TakeBy(finger); }
    void Explain() const;  // Shows how to use the broom. Call when the player taps the broom instead of dragging it.
    bool CanSweep(BoardPosition cell) const;

protected:
    Handle<BoardElementView> MakeView() override;
    void ShowUsable(BoardElementView& view, bool fits) override;
    bool Fits(BoardPosition cell) const override { return CanSweep(cell); }
    bool Use(BoardPosition cell) override;
    void OnTaken() override { Mark(true); }
    void OnPut() override;

private:
    void Mark(bool on) const;
    void Sweep(BoardPosition cell, const Handle<Piece>& piece);
};
