// What a finger carries over the board that is no piece there: a broom, a new piece. It comes out once the finger has
// moved, hangs over the cell below it, shows whether that one will do, and is used where the finger lifts. A finger
// that is lost, or lifts outside the window, uses nothing.
#pragma once
#include "board/board_controller.h"
#include "core/board_position.h"
#include "render/board_element_view.h"

struct Finger;

class FingerTool : public IECSComponent {  // of a board
public:
    Signal<> OnBegin, OnEnd;
    bool IsOut() const { return is_out_; }
    void Put();  // back where it came from

    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

protected:
    bool TakeBy(int finger);  // false: some finger has it
    virtual Handle<BoardElementView> MakeView() = 0;
    virtual void ShowWhether(BoardElementView& view, bool fits) = 0;
    virtual bool Fits(BoardPosition cell) const = 0;
    virtual bool Use(BoardPosition cell) = 0;  // true: it stays out until it is put back
    virtual void OnTaken() {}
    virtual void OnPut() {}

    BoardController& Board() const { return *board_; }
    Handle<BoardElementView> View() const { return view_; }

private:
    void Follow(const Finger& finger);
    void Lift(const Finger& finger);
    BoardPosition CellUnder(const Finger& finger) const;

    Handle<BoardController> board_;
    Handle<BoardElementView> view_;
    std::optional<int> finger_;
    std::optional<BoardPosition> cell_;  // that it hangs over
    bool is_out_ = false;
};
