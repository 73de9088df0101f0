// Pieces that the player collects with a tap: coins, crystals, lamplight, event energy and fruit. The smallest coins
// and crystals can only be merged. Some pieces give unlimited energy or an extra builder for a limited time; before
// that, a window asks the player to confirm.
#pragma once
#include "core/currency_pair.h"
#include "pieces/piece_builders.h"

class ResourceStorageComponent : public Component<ResourceStorageComponent> {
public:
    explicit ResourceStorageComponent(CurrencyPair resources) : Resources(std::move(resources)) {}
    CurrencyPair Resources;
};

void AddMoney(PieceBuilders& builders);
