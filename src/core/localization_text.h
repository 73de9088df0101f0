// Shows the text with the key `uid` in the Label of the same object, and updates it when the player changes the
// language.
#pragma once
#include "engine/scene/fields.h"

class JxLocalizationText : public Behaviour {
public:
    static void Describe(Fields<JxLocalizationText>& f) { f.Field("uid", &JxLocalizationText::uid_); }
    void OnStart() override;
    void UpdateText();  // The label doesn't change if the key has no text.

private:
    std::string uid_;
};
