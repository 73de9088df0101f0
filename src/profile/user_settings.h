// The player's settings. Volumes belong to the device: every profile on it is played at the same.
#pragma once
#include "core/entity.h"

class UserSettingsComponent : public Component<UserSettingsComponent>, public IECSSerializeable {
public:
    bool ReplaceCompensationAccepted = false;  // a present for what was taken out of the game waits to be collected

    // By the tag of sounds: "Sound", "Music". 0 to 1.
    static float GetVolume(std::string_view tag);
    static void SetVolume(std::string_view tag, float volume);  // heard at once

    void Describe(Members& m) override { m("ReplaceCompensationAccepted", ReplaceCompensationAccepted); }
};
