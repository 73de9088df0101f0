// Who began to buy what on this device. The store may tell late that something is paid, and doesn't say by whom: it is
// hers all the same, whoever has signed in since. Players are named by their save slots.
#pragma once
#include <string>
#include <string_view>

struct Buyers {
    static void Remember(std::string_view product);                // that whoever plays now buys it
    static void Forget(std::string_view product);                  // as the store has
    static void Move(std::string_view from, std::string_view to);  // the island of one slot went over to another

    // In the save of who bought it, where it waits for her. False: it is for whoever plays now, or can't be saved
    // there.
    static bool KeepForBuyer(std::string_view product);
};
