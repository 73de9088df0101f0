// Save slots: one for whoever plays without an account, one for each account that was signed in on this device.
#pragma once
#include <optional>
#include "profile/profile_manager.h"

struct ProfileSlots {
    static constexpr std::string_view DEFAULT_SLOT_ID = "user.profile";

    // Copies of a game that its makers keep beside it, "user.profile_1" to "_19". Played only while this is on.
    static constexpr int MAX_SLOTS = 20;  // with the usual one, which is number 0
    static inline bool has_makers_slots = false;
    static std::string MakersSlot(int number);
    static bool IsMakersSlot(std::string_view slotId);

    static std::string ActiveSlotId();
    static void SetActiveSlotId(std::string_view slotId);

    // None for an id that could name a file elsewhere.
    static std::shared_ptr<StorageBinaryFileDataMapper> GetDataMapper(std::string_view slotId);

    // There is always a profile. With an error it is a new one in place of what can't be read, and read-only where it
    // would overwrite that.
    struct Loaded {
        std::shared_ptr<ProfileManager> manager;
        bool dataExists = false;  // false: there was nothing to read, which is an error, too
        std::optional<ProfileError> error;
        struct Old {
            std::string bson;
            int Version, SystemVersion;
        };
        std::optional<Old> old;  // the save as it was, when it had to be brought to today's form

        // What a newer game saved isn't damaged: it waits for an update of this one, and nothing may take its place.
        bool IsDamaged() const { return dataExists && error && !IsNewer(); }
        bool IsNewer() const { return error && error->ErrorCode == ProfileError::Code::ClientUpdateRequired; }
    };
    static Loaded Load(std::shared_ptr<IProfileDataMapper> data);
    // Of a damaged one: its islands and balances, and all other parts that can be read. None: not even those.
    static std::shared_ptr<ProfileManager> LoadWhatIsLeft(const std::shared_ptr<IProfileDataMapper>& data);

    // Makes this data the active slot's. What is played now can't be saved any more: load the slot next.
    static std::optional<ProfileError> SafeReplaceCurrentProfile(std::shared_ptr<IProfileDataMapper> data);
    static std::optional<ProfileError> CloneProfile(std::string_view srcSlotId, std::string_view dstSlotId);

    // The player chose another island for this slot. The one that is there counts until the new one is written and was
    // read back whole; then it lies beside it, for whoever can still help, until the next one is replaced.
    static Done Replace(std::string_view slotId, std::string_view bson);
    static Done Empty(std::string_view slotId);

    // The data came here from another device, on which the same islands may be played on. Those of accounts get ids of
    // their own, by which the server tells the two apart. A guest keeps hers: she has no other account.
    static void PartFromOtherDevice();
};
