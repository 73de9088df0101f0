// Save slots: one for guests (players who aren't signed in), and one for each account that was signed in on this
// device.
#pragma once
#include <optional>
#include "profile/profile_manager.h"

struct ProfileSlots {
    static constexpr std::string_view DEFAULT_SLOT_ID = "user.profile";

    // Additional slots for developers, "user.profile_1" to "user.profile_19". They are played only if
    // `has_developer_slots` is true.
    static constexpr int MAX_SLOTS = 20;  // Including the default slot, which is number 0.
    static inline bool has_developer_slots = false;
    static std::string DeveloperSlot(int number);
    static bool IsDeveloperSlot(std::string_view slotId);

    static std::string ActiveSlotId();
    static void SetActiveSlotId(std::string_view slotId);

    // Null if the id could name a file in another folder.
    static std::shared_ptr<StorageBinaryFileDataMapper> GetDataMapper(std::string_view slotId);

    // `manager` is never null: after an error, it has a new profile. If a save exists nevertheless, the new profile is
    // read-only, so that it doesn't overwrite the save.
    struct Loaded {
        std::shared_ptr<ProfileManager> manager;
        bool dataExists = false;  // False if nothing is stored, which is also an error.
        std::optional<ProfileError> error;
        struct Old {
            std::string bson;
            int Version, SystemVersion;
        };
        std::optional<Old> old;  // The original save, if it was migrated.

        // The save of a newer version isn't damaged: the player can continue it after an update. Never replace it.
        bool IsDamaged() const { return dataExists && error && !IsNewer(); }
        bool IsNewer() const { return error && error->ErrorCode == ProfileError::Code::ClientUpdateRequired; }
    };
    static Loaded Load(std::shared_ptr<IProfileDataMapper> data);
    // Loads everything readable from a damaged save. Null if its islands or balances can't be read.
    static std::shared_ptr<ProfileManager> LoadWhatIsLeft(const std::shared_ptr<IProfileDataMapper>& data);

    // Replaces the save in the active slot with the profile in `data`. After that, the profile that is played can't be
    // saved any more: load the slot next. If the save can't be written, the error code is Internal.
    static std::optional<ProfileError> SafeReplaceCurrentProfile(std::shared_ptr<IProfileDataMapper> data);
    // Copies a save to another slot. If there is no readable save to copy, does nothing and returns no error.
    static std::optional<ProfileError> CloneProfile(std::string_view srcSlotId, std::string_view dstSlotId);

    // Replace() writes another save to a slot, Empty() removes the save. Both first copy the old save to another file,
    // so that it can be restored; the next call overwrites that copy. Replace() leaves the old save in place until the
    // new one has been written and read back.
    static Done Replace(std::string_view slotId, std::string_view bson);
    static Done Empty(std::string_view slotId);

    // Call if the data was copied from another device, on which the same saves may still be played. The saves of
    // accounts get new ids, so that the server can tell the two devices apart. The guest's save keeps its id, since the
    // server knows the guest only by that.
    static void RenewCopiedIds();
};
