// Offers a step of work on its piece: what it would do, how much is left to be done, and what it costs.
#pragma once
#include "core/game_time.h"
#include "engine/ui/controls.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "views/ui_board_view.h"

class StepsBar;
class WorkplaceLifeComponent;

class WorkBubbleView : public UIBoardView {  // above trees, mines and wonders
public:
    static void Describe(Fields<WorkBubbleView>& f);
    void Init(Piece& piece) override;
    using UIBoardView::Init;
    bool UpdateVisibility(bool isVisible) override;
    void SyncRendererLayers(BoardPosition position) override { StandInFront(position); }
    void OnClick();

    bool IsTop() const override { return true; }

protected:
    virtual void ShowData();
    virtual void Rested() { ShowData(); }
    void ResetViewOnDestroy() override;
    Handle<WorkplaceLifeComponent> life_;
    Handle<Button> button_;

private:
    void FitHeight();
    Handle<Label> message_;
    Handle<StepsBar> bar_;
    float height_ = 0, line_ = 0;  // of the panel and its message, as the template has them
    Connection closing_, time_, rested_;
};

class HarvestBubbleView : public WorkBubbleView {  // above beds
public:
    static void Describe(Fields<HarvestBubbleView>& f);

protected:
    double DeafFor() const override;
    void ShowData() override;
    void Rested() override;

private:
    void ShowTime(DateTime usual, DateTime end);
    Handle<Image> icon_;
    Handle<Label> usual_, sooner_;
};
