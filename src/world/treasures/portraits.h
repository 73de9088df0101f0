// When the last parts of a portrait are merged, an islander wakes up: only one, however many parts were merged. All
// remaining parts of this portrait turn into coins, also those in air ships. Higher parts become more valuable coins.
#pragma once
#include "merge/merge_rule.h"

// Returns the type of the coins that replace a part of a portrait once its islander is awake.
int CoinsForPart(const MatchDefinitionComponent& chains, int part);
// Replaces parts of portraits by coins if their islander is awake: the player could neither use nor remove the parts.
std::vector<CurrencyPair> ReplaceSpareParts(std::vector<CurrencyPair> rewards);

class PortraitMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;  // The last part of each portrait.
    MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                                        BoardPosition position) override;
};
