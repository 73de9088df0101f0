// Presents from outside the game: for a promo code, or with a letter. The callers must make sure that each present is
// given only once.
#pragma once
#include <string>
#include <vector>
#include "economy/earned_rewards.h"
#include "engine/base/json_fwd.h"
#include "engine/base/later.h"

struct Presents {
    // Reads {"reward": [{"Currency": "Coins", "Amount": 100}]}. Skips rewards that can't be granted.
    static std::vector<CurrencyPair> Read(const Json& payload);
    // Returns false if a reward is unknown: it may need a later version of the game.
    static bool KnowsAll(const Json& payload);
    static std::string Write(const std::vector<CurrencyPair>& presents);  // Returns JSON for Read(), as text.
    // Grants the presents. On an event's island, pieces are kept until the player is back on the main island.
    static std::shared_ptr<EarnedRewards> Give(std::vector<CurrencyPair> presents);
    // Saves the game on the device at once: if it ended now without a save, the present would be lost or given twice.
    // `on_done`: an error message, or "" on success.
    static void Save(Later<std::string> on_done = {});
};
