// The quests beside the board: who asks, what for, and how far it has come. A new one comes on top, and a tap tells
// more. One that is done moves up, and goes when its reward is given.
#pragma once
#include "engine/ui/controls.h"
#include "windows/quests/quest_picture.h"

class QuestButton : public Behaviour {
public:
    static void Describe(Fields<QuestButton>& f);
    void OnCreated() override;
    void OnReturned() override;
    void LateUpdate() override;

    void Show(QuestEntity& quest);
    const std::string& QuestId() const { return id_; }

    // For a card that flies here: it is seen again once that has landed.
    void Await();
    void Land();
    void SetBodyAlpha(float alpha);
    Vec3 Middle() const;
    void GlideFrom(Vec3 place);  // where that was until now

private:
    void Refresh();
    void Announce(std::string_view text, std::string_view sprite);  // "New!"
    bool IsInSight() const;
    std::string id_;
    Handle<QuestEntity> quest_;
    Connection changes_;
    Handle<Button> button_;
    Handle<SceneObject> body_, shine_, checkmark_, arrow_;
    Handle<Icon> icon_;
    Handle<Image> speaker_, frame_;
    Handle<Label> amount_, news_;
    Handle<Box> hint_;
};

class QuestList : public Behaviour {
public:
    static void Describe(Fields<QuestList>& f);
    static Handle<QuestList> Shown();  // on the main screen
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    Handle<QuestButton> ButtonOf(std::string_view quest) const;
    void ShowAll();
    bool Shows(const Box& part) const;         // its whole height
    void Rearrange() { Rearrange(Places()); }  // before cards change places: they glide there

private:
    using Placed = std::vector<std::pair<Handle<QuestButton>, Vec3>>;
    Placed Places() const;
    void Rearrange(Placed before);
    void Refresh();
    Routine ShowFromTop();
    Handle<SceneObject> content_, bars_;  // bars above and below, where there are more than fit
    Handle<Box> view_;
    Handle<ScrollView> scroll_;
    std::vector<Handle<QuestButton>> buttons_;  // the oldest first
    Placed before_;                             // this frame changed their places
    Connection changes_;
};
