// Gives rewards and puts their pieces onto the board at once, near a cell or the middle of the screen. If there isn't
// room for all pieces, or if one of them covers several cells, an air ship brings them all.
#pragma once
#include <optional>
#include "core/currency.h"
#include "economy/currency_helper.h"

struct RewardPieces {
    // Returns false, and changes nothing, if the player can't pay. If `near` is empty, the pieces appear near the
    // middle of the screen.
    static bool Give(const std::vector<CurrencyPair>& rewards, const CurrencyPair& price = {Currency::Cash, 0},
                     std::optional<BoardPosition> near = {});
};
