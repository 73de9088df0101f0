// Keeps the player's purchases when another save replaces theirs.
#pragma once
#include "profile/profile_data_mapper.h"
#include "profile/user_profile.h"

struct PurchaseTransfer {
    // Copies purchases from the save in `slot` to `to`, the save that the player keeps:
    // - purchases that weren't handed out yet,
    // - small islands that were bought for money, if `to` doesn't have them,
    // - purchases that were handed out after the last upload: their goods never reached the server or another device.
    // Returns true if there were any.
    static bool CopyPurchases(std::string_view slot, const UserProfile& to);
    // Copies purchases from the server's save, `bson`, to `to`. Purchases that were handed out after the last upload
    // needn't be copied here: the server has all purchases of its save.
    static void CopyServersPurchases(const std::string& bson, const UserProfile& to);
    // True if the slot has purchases that weren't handed out yet.
    static bool HasPendingPurchases(std::string_view slot);
    static void ClearPendingPurchases(std::string_view slot);
};
