// Who began to buy what on this device. The store says only what was paid for, late perhaps, or twice; so each payment
// has a number here until the store has told of it and forgotten it, and is hers who began it, whoever has signed in
// since. Players are named by their save slots.
#pragma once
#include <string>
#include <string_view>

struct Buyers {
    static void Remember(std::string_view product);        // that whoever plays now buys it
    static std::string Payment(std::string_view product);  // the number of the latest, or ""
    // The same, as the store tells of it. If nobody here has begun it, it is hers who plays now.
    static std::string Told(std::string_view product);
    static bool IsAwaited(std::string_view product);  // begun here, and neither told nor refused
    static void Refuse(std::string_view product);  // as the store does, or she has thought better of it
    static bool Forget(std::string_view product);  // as the store has; false: it has yet to tell of it
    // The island of one slot goes over to another. Not flushed: it counts together with the change of slots.
    static void Move(std::string_view from, std::string_view to);

    // In the save of who bought it, where it waits for her. False: it is for whoever plays now, or can't be saved
    // there.
    static bool KeepForBuyer(std::string_view product);
};
