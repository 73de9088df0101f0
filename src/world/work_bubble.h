// The bubble that offers the next step of work on a piece (world/life.h). Shows a text, the steps left and the price.
#pragma once
#include "core/game_time.h"
#include "engine/ui/controls.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "views/ui_board_view.h"

class StepsBar;
class WorkplaceLifeComponent;

class WorkBubbleView : public UIBoardView {  // For trees, mines, wonders and parcels.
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
    // Heights in the template, which fit a message of one line. 0 until they are read.
    float panel_height_ = 0, message_height_ = 0;
    Connection closing_, time_, rested_;
};

class HarvestBubbleView : public WorkBubbleView {  // For beds: offers to make the next harvest ripe now, for a price.
public:
    static void Describe(Fields<HarvestBubbleView>& f);

protected:
    double SecondsIgnoringTaps() const override;
    void ShowData() override;
    void Rested() override;

private:
    void ShowTime(DateTime usual, DateTime end);
    Handle<Image> icon_;
    Handle<Label> usual_, sooner_;
};
