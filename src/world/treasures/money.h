// Pieces that hold money or light, and fruit: a tap takes it. The smallest coins and crystals only merge. An hour glass
// of endless energy and a builder for a day ask first.
#pragma once
#include "core/currency_pair.h"
#include "pieces/piece_builders.h"

class ResourceStorageComponent : public Component<ResourceStorageComponent> {
public:
    explicit ResourceStorageComponent(CurrencyPair resources) : Resources(std::move(resources)) {}
    CurrencyPair Resources;
};

void AddMoney(PieceBuilders& builders);
