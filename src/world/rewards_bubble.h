// The bubble above a piece whose rewards are ready (world/rewards_store.h). Shows the first reward, and turns red if
// there was no room for some of the rewards. A tap on the bubble counts as a tap on the piece. Ripe beds have no
// visible bubble: their own picture shows the fruit.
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
    Vec2 offset() const override { return {0, -0.4F}; }  // Overlaps the top of the piece's picture.

private:
    Handle<Image> back_, icon_;
};
