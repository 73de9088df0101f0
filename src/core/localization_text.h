// Fills the label beside it with the text of a key, in the player's language, and again whenever that changes.
#pragma once
#include "engine/scene/fields.h"

class JxLocalizationText : public Behaviour {
public:
    static void Describe(Fields<JxLocalizationText>& f) { f.Field("uid", &JxLocalizationText::uid_); }
    void OnStart() override;
    void UpdateText();  // a key without a text leaves the label as it is

private:
    std::string uid_;
};
