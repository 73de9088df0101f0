// Beds grow fruit. After each harvest, the next one needs some time to grow. After a fixed number of harvests, the bed
// is replaced by a fallow bed.
#pragma once
#include "pieces/piece_builders.h"
#include "pieces/pieces_data_manager.h"
#include "world/life.h"

class ReproductionLifeComponent : public WorkplaceLifeComponent {
public:
    const PieceReproductionDef& GetDef() const { return def_; }
    DateTime UsualEnd() const;  // When the next harvest would be ripe if no event shortened the time.
    // True if the fruit is ripe, but the player can't take it yet, because the lesson about orders isn't over.
    bool IsTooEarly() const;

    bool Work(bool isExtra) override;  // Makes the next harvest ripe at once, for a price. Always returns false.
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
