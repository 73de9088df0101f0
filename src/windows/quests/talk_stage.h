// Plays a conversation: up to four islanders, with the speaker in front, and a speech bubble whose letters appear one
// by one. A tap shows the whole text, the next tap continues. The window around the stage shows the quests and gives
// the rewards.
#pragma once
#include "engine/ui/label.h"
#include "quests/islander_view.h"

class TalkBubble : public Behaviour {
public:
    static void Describe(Fields<TalkBubble>& f);
    // `from_behind`: true if the speaker stands in an outer place. The bubble then has a longer tail.
    virtual void Show(const ConversationAction& action, bool from_behind);
    bool FinishTyping();  // Shows the whole text. Returns false if it was visible already.
    void Hide();          // Fades out and returns to the pool.

private:
    Routine Type(int letters);
    Handle<SceneObject> back_, inner_tail_, outer_tail_;
    Handle<Label> name_, message_;
    Handle<Image> plate_;
    Started typing_;
    bool is_typing_ = false;
};

class TalkStage : public Behaviour {
public:
    static void Describe(Fields<TalkStage>& f);
    void OnCreated() override;

    // `goes_on`: true if this conversation directly follows another one. Islanders who take part in both stay on the
    // stage.
    void Play(std::shared_ptr<const ConversationScenario> talk, bool goes_on);
    void Tap();
    void Next();
    void Clear();  // Removes the bubble and all islanders.
    // Raises the bubbles by this much, to make room for the cards of quests below them. 0: normal height.
    void RaiseBubbles(float by);
    Vec2 BubbleOnScreen() const;

    // OnStarted: an action begins. OnShown: the action is visible, and waits for Tap() or Next().
    Signal<const ConversationAction&> OnStarted, OnShown;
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

    Place places_[4];  // In the order of CharacterPosition, from LeftOuter on.
    Handle<SceneObject> bubbles_left_, bubbles_right_, light_;
    Handle<Label> tap_;
    std::shared_ptr<const ConversationScenario> talk_;
    std::size_t next_ = 0;
    float bubbles_at_ = 0;
    Handle<TalkBubble> bubble_;
};
