// The broom: the player pulls it off the screen onto a piece that she wants to be rid of. While it is out, whatever it
// can sweep away glows and all else pales. It asks first, and costs nothing.
#pragma once
#include "board/piece.h"
#include "merge/finger_tool.h"

class BroomComponent : public Component<BroomComponent, FingerTool> {
public:
    bool Take(int finger) { return TakeBy(finger); }
    void Explain() const;  // to who only taps it
    bool CanSweep(BoardPosition cell) const;

protected:
    Handle<BoardElementView> MakeView() override;
    void ShowWhether(BoardElementView& view, bool fits) override;
    bool Fits(BoardPosition cell) const override { return CanSweep(cell); }
    bool Use(BoardPosition cell) override;
    void OnTaken() override { Mark(true); }
    void OnPut() override;

private:
    void Mark(bool on) const;
    void Sweep(BoardPosition cell, const Handle<Piece>& piece);
};
