// Remembers which player began which purchase on this device. The store only reports that a product was paid for,
// sometimes late or twice. So each purchase gets a payment id, which is kept until the store has reported the purchase
// and forgotten it. The goods belong to the player who began the purchase, even if another player has signed in since.
// Players are identified by their save slots.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "engine/system/files.h"

struct Buyers {
    // Gives the active player's new purchase a payment id. Call when the purchase begins.
    static void Remember(std::string_view product);
    static std::string Payment(std::string_view product);  // Payment id of the latest purchase, or "".
    // Call when the store reports a purchase. Returns its payment id. A purchase that wasn't begun on this device
    // counts as begun by the active player.
    static std::string RecordReport(std::string_view product);
    static bool IsAwaited(std::string_view product);      // True if a purchase has begun and has no result yet.
    static void RecordFailure(std::string_view product);  // Call if the purchase failed or was cancelled.
    // Deletes the payment id. Call when the store doesn't have the purchase any more. If a new purchase of the product
    // has begun and has no result yet, keeps the id and returns false.
    static bool Forget(std::string_view product);
    // Hands the purchases of slot `from` over to slot `to`. Call when the save moves there. Doesn't flush the
    // preferences: this change must be written together with the change of the active slot.
    static void Move(std::string_view from, std::string_view to);

    // If another player began the purchase, adds it to their save: they get the goods when they play again. Returns an
    // error if that save can't be written now. Returns null if the goods are for the active player: they began the
    // purchase, or the other player's save can't be read.
    static std::optional<Done> KeepForBuyer(std::string_view product);
};
