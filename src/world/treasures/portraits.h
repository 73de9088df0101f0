// The last merge of a portrait wakes an islander: one, however many parts took part. What is left of his portrait
// anywhere, on the island or in air ships, is of no more use and turns into coins, the more the further it had come.
#pragma once
#include "merge/merge_rule.h"

class PortraitMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;  // the last part of each
    MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                                        BoardPosition position) override;
};
