// One stage of an event in its window: what it gives, whether it was reached, and whether the gift was taken.
#pragma once
#include "engine/scene/animator.h"
#include "engine/ui/label.h"
#include "events/event_game.h"
#include "ui/icon.h"
#include "ui/list.h"

struct ShownStage {
    Handle<EventGame> Event;
    int Index = 0;
    Later<> OnTake;  // a tap on the gift that waits
};

class EventStage : public ListItem<ShownStage> {
public:
    static void Describe(Fields<EventStage>& f);
    void OnCreated() override;
    void OnFill() override;
    void OnReturned() override;

    void Reach(bool animated);  // the line of progress has come this far
    void ShowGift();            // waits, or was taken
    bool IsReached() const { return reached_->IsActive(); }
    Handle<Box> GiftBox() const { return gift_->Where()->box; }

private:
    const EventGameStepDef& Def() const;
    Handle<SceneObject> normal_, premium_, shine_, taken_, reached_, sparks_;
    Handle<Icon> gift_, locked_;
    Handle<Label> amount_, locked_amount_;
    Handle<Button> take_;
    Handle<Animator> motion_;
};
