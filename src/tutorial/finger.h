// An animated hand that shows how to drag a piece: it moves a copy of the piece from one cell to another, and repeats
// this every 2.5 seconds.
#pragma once
#include "render/board_element_view.h"

class Piece;
class SpriteRenderer;

class TutorialMergeFinger : public BoardElementView {
public:
    static void Describe(Fields<TutorialMergeFinger>& f);
    // Null if there is no piece at `from`.
    static Handle<TutorialMergeFinger> Show(BoardRenderer& on, BoardPosition from, BoardPosition to);
    void SetShown(bool on);  // Shows the hand and restarts its animation, or hides it.
    BoardPosition From, To;
    void LateUpdate() override;  // Hides the hand if the piece has left its cell.

protected:
    void ResetViewOnDestroy() override;

private:
    void Start();
    void Reset();
    Handle<SceneObject> anchor_, shine_;
    Handle<SpriteRenderer> finger_;
    Handle<Piece> piece_;
    Vec2 start_, from_, to_;
};
