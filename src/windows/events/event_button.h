// The button of an event on the main screen: its picture, the time that is left, and its window behind a tap.
#pragma once
#include "engine/ui/label.h"
#include "events/event_manager.h"
#include "ui/icon.h"

class EventButton : public Behaviour {
public:
    static void Describe(Fields<EventButton>& f);
    void OnCreated() override;
    void OnDisabled() override { ticks_.Stop(); }
    virtual void Show(EventGame& event);  // again at each change of its state
    Handle<EventGame> Event() const { return event_; }

protected:
    virtual void ShowTime();
    virtual void OnClick();
    void Follow(TimerComponent& timer);  // whose time it shows

    bool in_window_ = false;  // which tells the time by itself
    Handle<Icon> icon_;
    Handle<SceneObject> timer_;
    Handle<Label> time_;

private:
    Handle<EventGame> event_;
    Handle<TimerComponent> counts_;
    Connection ticks_;
};
