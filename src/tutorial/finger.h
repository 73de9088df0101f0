// A hand that shows how to drag a piece: it picks up a copy of it and takes it from one cell to another, in rounds of
// 2.5 seconds.
#pragma once
#include "render/board_element_view.h"

class Piece;
class SpriteRenderer;

class TutorialMergeFinger : public BoardElementView {
public:
    static void Describe(Fields<TutorialMergeFinger>& f);
    static Handle<TutorialMergeFinger> Show(BoardRenderer& on, BoardPosition from, BoardPosition to);  // or none
    void SetShown(bool on);                                                                            // begins anew
    BoardPosition From, To;
    void LateUpdate() override;  // gone as soon as its piece is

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
