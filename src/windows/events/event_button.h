// Button of an event on the main screen. Shows the event's picture and the time left, and opens the event's window.
#pragma once
#include "engine/ui/label.h"
#include "events/event_manager.h"
#include "ui/icon.h"

class EventButton : public Behaviour {
public:
    static void Describe(Fields<EventButton>& f);
    void OnCreated() override;
    void OnDisabled() override { ticks_.Stop(); }
    virtual void Show(EventGame& event);  // Shows the event. Call again when its state has changed.
    Handle<EventGame> Event() const { return event_; }

protected:
    virtual void ShowTime();
    virtual void OnClick();
    void Follow(TimerComponent& timer);  // Shows the time left on `timer`.

    // True in the event's own window, where the button shows neither the timer nor marks.
    bool in_window_ = false;
    Handle<Icon> icon_;
    Handle<SceneObject> timer_;
    Handle<Label> time_;

private:
    Handle<EventGame> event_;
    Handle<TimerComponent> countdown_;
    Connection ticks_;
};
