// Rewards whose pieces come onto the board at once: near a cell, or where the player looks. Where not all of them have
// room an air ship takes them, as with all other rewards.
#pragma once
#include <optional>
#include "core/currency.h"
#include "economy/currency_helper.h"

struct RewardPieces {
    // False, and nothing happens, when it can't be paid.
    static bool Give(const std::vector<CurrencyPair>& rewards, const CurrencyPair& price = {Currency::Cash, 0},
                     std::optional<BoardPosition> near = {});
};
