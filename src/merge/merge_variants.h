// Types that merge by rules of their own.
#pragma once
#include "events/event_games.h"
#include "merge/merge_rule.h"

// The last toy of a chain: the site becomes its toy, or, once that was seen, the one that fades into a reward.
class ExtraMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;
    MatchCheck Check(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType,
                                        BoardPosition position) override;
};

// A parcel that was worked open becomes the next one by itself. Nobody counts that as a merge.
class HolderMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;
    MatchCheck Check(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Field& matchField, int pieceType,
                                        BoardPosition position) override;
};

// The buildings of an event's island. They pay its tokens only while the event is in progress.
class IslandMatchActionBuilder : public SimpleMatchActionBuilder {
public:
    IslandMatchActionBuilder(int first, EventGameType event) : first_(first), event_(event) {}
    std::vector<int> GetKeys() const override;

protected:
    std::vector<CurrencyPair> GetCreateRewards(int piece) const override;

private:
    int first_;  // building site of its chain
    EventGameType event_;
};

void RegisterMatchActionBuilders(MatchActionBuilderComponent& registry);
