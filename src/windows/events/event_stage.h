// One stage in an event's window: shows its gift, and whether the stage is reached and the gift collected.
#pragma once
#include "engine/scene/animator.h"
#include "engine/ui/label.h"
#include "events/event_game.h"
#include "ui/icon.h"
#include "ui/list.h"

struct ShownStage {
    Handle<EventGame> Event;
    int Index = 0;
    Later<> OnTake;  // Called when the player taps the waiting gift.
};

class EventStage : public ListItem<ShownStage> {
public:
    static void Describe(Fields<EventStage>& f);
    void OnCreated() override;
    void OnFill() override;
    void OnReturned() override;

    void Reach(bool animated);  // Marks the stage as reached. Call when the progress line has grown to this stage.
    void ShowGift();            // Shows whether the gift is waiting or was collected.
    bool IsReached() const { return reached_->IsActive(); }
    Handle<Box> GiftBox() const { return gift_->Owner()->box; }

private:
    const EventGameStepDef& Def() const;
    Handle<SceneObject> normal_, premium_, shine_, taken_, reached_, sparks_;
    Handle<Icon> gift_, locked_;
    Handle<Label> amount_, locked_amount_;
    Handle<Button> take_;
    Handle<Animator> motion_;
};
