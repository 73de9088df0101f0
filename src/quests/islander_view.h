// Somebody who lives on the island, as a bust. Who speaks is lit and slowly comes nearer; the others stand in the
// shade.
//     auto view = pools.Create<IslanderView>("ui/islander");
//     view->Show("PussInBoots", CharacterSide::Right, CharacterEmotion::Unlock);
#pragma once
#include "engine/ui/graphic.h"
#include "quests/conversations.h"

class IslanderView : public Behaviour {
public:
    static void Describe(Fields<IslanderView>& f);

    // On the left they look to the right, as they are drawn.
    void Show(std::string_view id, CharacterSide side, CharacterEmotion mood = CharacterEmotion::Normal);
    void SetMood(CharacterEmotion mood, bool animated = true);
    void SetLit(bool lit, bool animated = true);
    const std::string& Who() const { return id_; }
    CharacterSide Side() const { return side_; }

private:
    void Draw(Image& image) const;
    void SetLight(float light);
    Handle<Image> picture_, before_;  // the mood that is fading away
    Handle<SceneObject> near_;
    std::string id_;
    CharacterSide side_ = CharacterSide::Left;
    CharacterEmotion mood_ = CharacterEmotion::Unknown;
    bool lit_ = true;
    float light_ = 1;
};
