// What a wonder makes: a step of work costs what its level says, and after its rewards it rests. It never wears out.
// Its level comes from an UpgradeablePieceComponent, which its builder adds first.
#pragma once
#include "world/life.h"

struct PieceMakingDef;

class MakingLifeComponent : public WorkplaceLifeComponent {
public:
    const PieceMakingDef* Def() const;  // of its level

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
