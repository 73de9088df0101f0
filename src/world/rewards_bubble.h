// Shows the first of the pieces that wait in a store. A tap on it is a tap on its piece. It blushes once some have gone
// and the others found no room. On a bed nothing hangs: what is ripe is seen there itself.
#pragma once
#include "engine/ui/graphic.h"
#include "views/ui_board_view.h"

class RewardsBubbleView : public UIBoardView {
public:
    static void Describe(Fields<RewardsBubbleView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;
    void UpdateView() override;
    void UpdateIcon(const std::string& icon);
    void OnClick();

    bool IsTop() const override { return true; }
    Vec2 offset() const override { return {0, -0.4F}; }  // over the finished work

private:
    Handle<Image> back_, icon_;
};
