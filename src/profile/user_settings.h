// The player's settings. Volumes are stored in the preferences of the device, not in the profile.
#pragma once
#include "core/entity.h"

class UserSettingsComponent : public Component<UserSettingsComponent>, public IECSSerializeable {
public:
    // Despite its name, true while the player is still owed a compensation for replaced pieces.
    bool ReplaceCompensationAccepted = false;

    // `tag`: the kind of sounds, "Sound" or "Music". Volumes are from 0 to 1.
    static float GetVolume(std::string_view tag);
    static void SetVolume(std::string_view tag, float volume);  // Takes effect at once.

    void Describe(Members& m) override { m("ReplaceCompensationAccepted", ReplaceCompensationAccepted); }
};
