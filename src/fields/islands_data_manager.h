// The small islands for sale beside the played island.
#pragma once
#include "core/game_data.h"
#include "fields/island_def.h"

enum class IslandState { Fog, Offered, Paid };  // Saved as numbers. Fog: not offered yet.

class IslandsDataManager : public Component<IslandsDataManager, DataManager> {
public:
    void Reload() override;
    const std::vector<IslandDef>& Islands() const { return islands_; }
    // The islands for sale beside `field`, which needn't be the played island.
    static std::vector<IslandDef> Beside(std::string_view field);

    IslandState GetState(const IslandDef& island) const;  // From the save of the played island.
    void SetState(const IslandDef& island, IslandState state);

private:
    std::vector<IslandDef> islands_;
};
