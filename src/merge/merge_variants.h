// Merge rules for special piece types.
#pragma once
#include "merge/merge_rule.h"
#include "pieces/event_settings.h"

// A single piece that becomes the next type by itself, such as a parcel that a builder has opened.
class LoneMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                                        BoardPosition position) override;

protected:
    virtual int Next(const MatchDefinitionComponent& chains, int pieceType) const;  // -1 if there is none.
    // Returns the new type. Called only if the merge happens. The merge is counted only if an override calls Report().
    virtual int Make(const MatchDefinitionComponent&, const Cells&, int /*pieceType*/, int next) { return next; }
};

// The last building site of a toy chain becomes the toy. If the player has had that toy before, it becomes a spare one,
// which turns into a reward.
class ExtraMatchActionBuilder : public LoneMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;

protected:
    int Make(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType, int next) override;
};

// A parcel that a builder has opened becomes a part of the next parcel.
class HolderMatchActionBuilder : public LoneMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;
};

// The buildings of an event's island. Making them pays event tokens only while the event is in progress.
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
