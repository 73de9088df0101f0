// What the player is given from outside the game: for a promo code, or with a letter. Whoever gives it gives it once.
#pragma once
#include <string>
#include <vector>
#include "economy/earned.h"
#include "engine/base/json_fwd.h"
#include "engine/base/later.h"

struct Presents {
    // {"reward": [{"Currency": "Coins", "Amount": 100}]}; without what can't be given.
    static std::vector<CurrencyPair> Read(const Json& payload);
    static bool KnowsAll(const Json& payload);  // false: some of it may be for a later version
    static std::string Write(const std::vector<CurrencyPair>& presents);  // the same
    // Whatever it is, and wherever she is: on an event's island the pieces wait until she is home.
    static std::shared_ptr<Earned> Give(std::vector<CurrencyPair> presents);
    // Saves the whole game at once: a present must not be lost with the game a moment later, nor given again. Answers
    // what went wrong, or "".
    static void Save(Later<std::string> on_done = {});
};
