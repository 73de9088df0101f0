// Real money. The store answers when it likes, also while the game is loaded anew: what was paid for comes as soon as
// the island stands, and never twice.
#pragma once
#include "economy/store.h"

struct Payments {
    static void Buy(std::string_view product, Later<bool> on_end);
};
