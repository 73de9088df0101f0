// The last merge of a portrait wakes an islander: always a single one, however many parts were merged. All remaining
// parts of this portrait turn into coins, also in air ships. Higher parts become more valuable coins.
#pragma once
#include "merge/merge_rule.h"

class PortraitMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;  // The last part of each portrait.
    MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                                        BoardPosition position) override;
};
