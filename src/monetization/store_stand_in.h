// Simulates the device's store for ./play --store and tests. It charges nothing, and its prices begin with "Pretend".
// Purchases that aren't consumed yet are kept in store.json, beside the saves, so they survive a sudden end of the
// game.
#pragma once
#include <string_view>

struct StoreStandIn {
    // PaidAndSilent: the player has paid, but the store reports this only when the game asks for it.
    enum class Answer { Paid, PaidAndSilent, Cancelled, Declined };
    static inline bool is_open = false;  // Set before the game starts. False: the device has no store.
    static inline Answer answer = Answer::Paid;
    // Reports the product as paid, even if it was reported before.
    static void ReportPaid(std::string_view store_id);
};
