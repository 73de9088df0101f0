// Islands of one player, of which she keeps one: what the window shows that lets her choose.
#pragma once
#include "engine/system/time.h"
#include "profile/profile_slots.h"

enum class SaveWindowSlotType {
    Guest,  // played here without signing in
    Local,  // the account's, as it is on this device
    Cloud   // the account's, as the server has it
};

struct SaveSlot {
    SaveWindowSlotType SlotType = SaveWindowSlotType::Guest;
    std::shared_ptr<ProfileManager> Profile{};
    std::optional<TimeSpan> Age{};                   // since it was played; none: it is played now
    bool IsPlayed = false;                           // it lies before her, whether or not she has touched it yet
    std::optional<ProfileSlots::Loaded::Old> Old{};  // as an older game saved it
};

struct SaveWindowModel {
    static constexpr auto kWindow = "SaveWindow";
    std::string Message{};
    std::vector<SaveSlot> Profiles{};
    bool ShouldAutoCloseOnAppUnpause = false;  // it may be out of date then
    Later<const SaveSlot&> OnAccept{};
};
