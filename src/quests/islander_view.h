// Shows the head and shoulders of an islander. While the islander speaks, the picture is bright and slowly moves
// closer. Otherwise, it is darker.
//
//     auto view = pools.Create<IslanderView>("ui/islander");
//     view->Show("PussInBoots", CharacterSide::Right, CharacterEmotion::Unlock);
#pragma once
#include "engine/ui/graphic.h"
#include "quests/conversations.h"

class IslanderView : public Behaviour {
public:
    static void Describe(Fields<IslanderView>& f);

    // Islanders look to the right in their pictures. On the right side, the pictures are mirrored.
    void Show(std::string_view id, CharacterSide side, CharacterEmotion mood = CharacterEmotion::Normal);
    void SetMood(CharacterEmotion mood, bool animated = true);
    void SetLit(bool lit, bool animated = true);
    const std::string& Who() const { return id_; }
    CharacterSide Side() const { return side_; }

private:
    void Draw(Image& image) const;
    void SetLight(float light);
    Handle<Image> picture_, old_picture_;  // `old_picture_`: the previous mood, while it fades out.
    Handle<SceneObject> near_;
    std::string id_;
    CharacterSide side_ = CharacterSide::Left;
    CharacterEmotion mood_ = CharacterEmotion::Unknown;
    bool lit_ = true;
    float light_ = 1;
};
