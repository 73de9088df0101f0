// Data for the window in which the player chooses which of their saves to keep.
#pragma once
#include "engine/system/time.h"
#include "profile/profile_slots.h"

enum class SaveWindowSlotType {
    Guest,  // The guest's save: played on this device without an account.
    Local,  // The account's save on this device.
    Cloud   // The account's save on the server.
};

struct SaveSlot {
    SaveWindowSlotType SlotType = SaveWindowSlotType::Guest;
    std::shared_ptr<ProfileManager> Profile{};
    std::optional<TimeSpan> Age{};                   // Time since the last visit. Null if the player is playing now.
    bool IsPlayed = false;                           // True if the game has loaded this save.
    std::optional<ProfileSlots::Loaded::Old> Old{};  // The original save, if written by an older version of the game.
};

struct SaveWindowModel {
    static constexpr auto kWindow = "SaveWindow";
    std::string Message{};
    std::vector<SaveSlot> Profiles{};
    // True if the window closes when the player returns to the game after a break, as the saves may have changed
    // meanwhile.
    bool ShouldAutoCloseOnAppUnpause = false;
    Later<const SaveSlot&> OnAccept{};
};
