// The list of active quests on the main screen, newest at the top. Each button shows the islander who offered the
// quest, the task's icon and the progress; a tap opens the quest's window. When a quest is completed, its button moves
// to the top and fades out. When the reward has been given, the button is removed.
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

    // For a new quest whose picture flies to this button: ExpectIcon() hides the button, Land() shows it again.
    void ExpectIcon();
    void Land();
    void SetBodyAlpha(float alpha);
    Vec3 Middle() const;
    // Call after the button has changed places, to animate the move. `place`: the old result of Middle().
    void GlideFrom(Vec3 place);

private:
    void Refresh();
    void Announce(std::string_view text, std::string_view sprite);  // Shows a tag such as "New!" for two seconds.
    bool IsTagInSight() const;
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
    static Handle<QuestList> Shown();  // Null if the main screen isn't open.
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    Handle<QuestButton> ButtonOf(std::string_view quest) const;
    // Shows the buttons that still wait for their pictures, see ExpectIcon().
    void ShowAll();
    bool Shows(const Box& part) const;  // True if the whole height of `part` is visible.
    // Scrolls to the top, and lets the buttons glide to their new places. Call before the buttons change places.
    void Rearrange() { Rearrange(Places()); }

private:
    using Placed = std::vector<std::pair<Handle<QuestButton>, Vec3>>;
    Placed Places() const;
    void Rearrange(Placed before);
    void Refresh();
    Routine ShowFromTop();
    // `bars_`: lines above and below the list. Visible if not all quests fit on the screen.
    Handle<SceneObject> content_, bars_;
    Handle<Box> view_;
    Handle<ScrollView> scroll_;
    std::vector<Handle<QuestButton>> buttons_;  // In the order in which they were added.
    Placed old_places_;                         // Positions before this frame's changes. Empty if nothing has changed.
    Connection changes_;
};
