// Button of an event with stages. Shows the player's tokens, the price of the next stage, and a dot for each stage.
#pragma once
#include "ui/list.h"
#include "ui/warning_mark.h"
#include "windows/events/event_button.h"

class TokenPanel : public EventButton {
public:
    static void Describe(Fields<TokenPanel>& f);
    void OnDisabled() override;
    void Show(EventGame& event) override;
    // If the event's island has energy for a visit, queues an arrow that points at the event's panel.
    static void InviteTo(EventGame& event);

private:
    void ShowTime() override;
    void OnPurse(std::string_view currency);
    void ShowStages();
    void Write(int tokens);

    Handle<SceneObject> token_, energy_, tokens_at_, stage_at_;
    Handle<Box> bar_;
    Handle<List> stages_;
    Handle<Label> amount_;
    Handle<WarningMark> gifts_;
    int tokens_ = 0, step_ = 0;
    Connection purse_;
};
