// Things that were lost on the island, as jars and caskets. Their parts make one that can be worked open; it gives what
// it holds and becomes a part of a finer one, and the finest makes way for its treasure.
#pragma once
#include "world/garden/tree.h"

class HolderLifeComponent : public ObstacleLifeComponent {
public:
    std::string Message() const override;
    std::string AnalyticsLocation() const override { return "skip_holder"; }
    bool IsPermanentBar() const override { return true; }
    void OnRewardsDropped(bool all) override;

protected:
    bool IsReplacedByRewards() const override { return IsDead() && IsFinest(); }

private:
    bool IsFinest() const;
};

void AddHolders(PieceBuilders& builders);
