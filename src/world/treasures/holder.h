// Parcels: containers that were lost on the island, such as jars and baskets. Three parts merge into a parcel, which
// the player opens step by step, like a tree. The last step gives a chest, and the parcel becomes a part of the next
// larger parcel. The chest of the largest parcel takes the place of the parcel.
#pragma once
#include "world/garden/tree.h"

class HolderLifeComponent : public ObstacleLifeComponent {
public:
    std::string Message() const override;
    std::string AnalyticsLocation() const override { return "skip_holder"; }
    bool IsPermanentBar() const override { return true; }
    void OnRewardsDropped(bool all) override;

protected:
    bool IsReplacedByRewards() const override { return IsDead() && IsTopParcel(); }

private:
    bool IsTopParcel() const;
};

void AddHolders(PieceBuilders& builders);
