// Who began to buy what on this device. The store says only what was paid for, late perhaps, or twice; so each payment
// has a number here until the store has forgotten it, and is hers who began it, whoever has signed in since. Players
// are named by their save slots.
#pragma once
#include <string>
#include <string_view>

struct Buyers {
    static std::string Remember(std::string_view product);  // that whoever plays now buys it: the payment's number
    static std::string Payment(std::string_view product);   // the number of the latest, or ""
    static void Forget(std::string_view product);           // as the store has
    static void Move(std::string_view from, std::string_view to);  // the island of one slot went over to another

    // In the save of who bought it, where it waits for her. False: it is for whoever plays now, or can't be saved
    // there.
    static bool KeepForBuyer(std::string_view product);
};
