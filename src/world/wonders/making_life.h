// Work on a wonder: each step costs energy and gives rewards. After a step, the next one can begin only after a pause.
// Price, rewards and pause depend on the wonder's level, so add an UpgradeablePieceComponent to the piece first. The
// number of steps is endless.
#pragma once
#include "world/life.h"

struct PieceMakingDef;

class MakingLifeComponent : public WorkplaceLifeComponent {
public:
    const PieceMakingDef* Def() const;  // Values for the wonder's current level. Null if the table has none.
    // The pieces that a wonder can give at this level, with their weights.
    static Pieces PossibleRewards(const PieceMakingDef& level);

    bool Work(bool isExtra) override;
    CurrencyPair Energy() const override;
    std::string Message() const override;
    std::string Price() const override;
    std::string AnalyticsLocation() const override { return "skip_monument"; }
    Handle<TimerComponent> TimerMain() const override { return TimerCooldown; }

    void OnRegisterEntity(ECSEntity& piece) override;
    Pieces GetRewards() override;
    void OnRewardsDropped(bool all) override;

protected:
    void Restore(const std::optional<LifeSaveItem>& saved) override;
    std::optional<LifeSaveItem> Save() const override;
};
