// The stage on which islanders talk: up to four of them, who speaks in front, and a bubble that types what is said.
// A tap shows all of it, the next one goes on. Its window does the rest: it shows quests and gives rewards.
#pragma once
#include "engine/ui/label.h"
#include "quests/islander_view.h"

class TalkBubble : public Behaviour {
public:
    static void Describe(Fields<TalkBubble>& f);
    virtual void Show(const ConversationAction& action, bool from_behind);  // its tail reaches to the outer place
    bool FinishTyping();                                                    // false: all of it stands there already
    void Hide();                                                            // and back to its pool

private:
    Routine Type(int letters);
    Handle<SceneObject> back_, inner_, outer_;
    Handle<Label> name_, message_;
    Handle<Image> plate_;
    Started typing_;
    bool types_ = false;
};

class TalkStage : public Behaviour {
public:
    static void Describe(Fields<TalkStage>& f);
    void OnCreated() override;

    // Who stands there and is in the next talk as well stays, when that one goes on from the last.
    void Play(std::shared_ptr<const ConversationScenario> talk, bool goes_on);
    void Tap();
    void Next();
    void Clear();                 // nobody is left
    void RaiseBubbles(float by);  // above what stands below them
    Vec2 BubbleOnScreen() const;

    Signal<const ConversationAction&> OnStarted, OnShown;  // an action begins; it waits for a tap, or for the window
    Signal<> OnFinished;

private:
    struct Place {
        Handle<SceneObject> anchor;
        Handle<IslanderView> who;
        bool left, inner;
    };
    Place* PlaceOf(std::string_view islander);
    Place* FreePlace(CharacterPosition wanted);
    Place& Beside(const Place& place);
    void Enter(std::string_view islander);
    void Leave(Place& place);
    void StepForward(std::string_view islander, CharacterEmotion mood, bool animated);
    void ShowBubble(const ConversationAction& action);
    void HideBubble(Hook then);
    void InviteTap();

    Place places_[4];  // as CharacterPosition counts them, from 1
    Handle<SceneObject> bubbles_left_, bubbles_right_, light_;
    Handle<Label> tap_;
    std::shared_ptr<const ConversationScenario> talk_;
    std::size_t next_ = 0;
    float bubbles_at_ = 0;
    Handle<TalkBubble> bubble_;
};
