// Types that merge by rules of their own.
#pragma once
#include "merge/merge_rule.h"
#include "pieces/event_settings.h"

// A single piece that becomes the next one by itself.
class LoneMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                                        BoardPosition position) override;

protected:
    virtual int Next(const MatchDefinitionComponent& chains, int pieceType) const;  // -1: nothing
    // What it becomes; the merge is sure now. Nobody counts it unless this reports it.
    virtual int Make(const MatchDefinitionComponent&, const Cells&, int /*pieceType*/, int next) { return next; }
};

// The last toy of a chain: the site becomes its toy, or, once that was seen, the one that fades into a reward.
class ExtraMatchActionBuilder : public LoneMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;

protected:
    int Make(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType, int next) override;
};

// A parcel that was worked open.
class HolderMatchActionBuilder : public LoneMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;
};

// The buildings of an event's island. They pay its tokens only while the event is in progress.
class IslandMatchActionBuilder : public SimpleMatchActionBuilder {
public:
    explicit IslandMatchActionBuilder(const EventSettings& event) : event_(event) {}
    std::vector<int> GetKeys() const override;

protected:
    std::vector<CurrencyPair> GetCreateRewards(int piece) const override;

private:
    const EventSettings& event_;
};

void RegisterMatchActionBuilders(MatchActionBuilderComponent& registry);
