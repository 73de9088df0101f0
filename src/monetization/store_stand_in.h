// A store that charges nobody and says so on every price: ./play --store opens it, and tests tell it what to answer.
// Its book lies beside the saves, so it knows what was paid for when the game has ended all of a sudden.
#pragma once
#include <string_view>

struct StoreStandIn {
    enum class Answer { Paid, PaidAndSilent, Cancelled, Declined };
    static inline bool is_open = false;  // before the game starts; without it this device has no store
    static inline Answer answer = Answer::Paid;
    static void Tell(std::string_view store_id);  // that it was paid for, once more or at last
};
