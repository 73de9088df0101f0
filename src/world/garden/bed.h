// A bed grows its fruit by itself: it holds a harvest, the player takes it, it rests, and the next one grows. After so
// many of them it lies fallow: what is left of it takes its place with the last harvest.
#pragma once
#include "pieces/piece_builders.h"
#include "pieces/pieces_data_manager.h"
#include "world/life.h"

class ReproductionLifeComponent : public WorkplaceLifeComponent {
public:
    const PieceReproductionDef& GetDef() const { return def_; }
    DateTime UsualEnd() const;  // of its rest, were there no event that shortens it
    bool IsTooEarly() const;    // it is ripe, and nobody has asked for its fruit yet: the story comes to that

    bool Work(bool isExtra) override;  // ends its rest, for the price
    std::string Message() const override;
    std::string Price() const override;
    std::string AnalyticsLocation() const override;
    Handle<TimerComponent> TimerMain() const override { return TimerCooldown; }

    void OnRegisterEntity(ECSEntity& piece) override;
    Pieces GetRewards() override;
    void OnRewardsDropped(bool all) override;

protected:
    void Restore(const std::optional<LifeSaveItem>& saved) override;
    std::optional<LifeSaveItem> Save() const override;

private:
    void Grow();
    void Ripen();
    PieceReproductionDef def_;
};

void AddBeds(PieceBuilders& builders);
