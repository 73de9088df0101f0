// Types that merge by rules of their own.
#pragma once
#include "merge/merge_rule.h"

// The last toy of a chain: the site becomes its toy, or, once that was seen, the one that fades into a reward.
class ExtraMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;
    MatchCheck Check(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType, BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType, BoardPosition position) override;
};

// A parcel that was worked open becomes the next one by itself. Nobody counts that as a merge.
class HolderMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;
    MatchCheck Check(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType, BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType, BoardPosition position) override;
};

void RegisterMatchActionBuilders(MatchActionBuilderComponent& registry);
