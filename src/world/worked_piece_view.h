// The view of mines and wonders: the picture shakes and glows during a step of work.
#pragma once
#include "render/piece_board_element_view.h"

class WorkedPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<WorkedPieceView>& f);
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override;

protected:
    void ResetViewOnDestroy() override;

private:
    void PlayWorkAnimation();
    Handle<SceneObject> root_;
    Connection begins_, ends_;
};
