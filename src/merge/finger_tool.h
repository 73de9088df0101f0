// A tool that the player drags over the board, such as the broom or a new piece. It appears when the drag begins, stays
// over the cell under the finger and shows whether it can be used there. Lifting the finger uses the tool, unless the
// touch was interrupted or ends outside the window.
#pragma once
#include "board/board_controller.h"
#include "core/board_position.h"
#include "render/board_element_view.h"

struct Finger;

class FingerTool : public IECSComponent {  // A component of the board.
public:
    Signal<> OnBegin, OnEnd;
    bool IsOut() const { return is_out_; }
    void Put();  // Puts the tool away.

    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

protected:
    bool TakeBy(int finger);  // Lets a finger hold the tool. False if a finger holds it already.
    virtual Handle<BoardElementView> MakeView() = 0;
    virtual void ShowUsable(BoardElementView& view, bool fits) = 0;
    virtual bool Fits(BoardPosition cell) const = 0;
    virtual bool Use(BoardPosition cell) = 0;  // True: the tool stays out until Put() is called.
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
    std::optional<BoardPosition> cell_;  // The cell that the tool is over.
    bool is_out_ = false;
};
