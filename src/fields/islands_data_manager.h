// Small islands for sale beside the one that is played.
#pragma once
#include "core/game_data.h"
#include "fields/island_def.h"

enum class IslandState { Fog, Offered, Paid };  // saved by number

class IslandsDataManager : public Component<IslandsDataManager, DataManager> {
public:
    void Reload() override;
    const std::vector<IslandDef>& Islands() const { return islands_; }
    static std::vector<IslandDef> Beside(std::string_view field);  // whichever is played

    IslandState GetState(const IslandDef& island) const;  // as the island that is played keeps it
    void SetState(const IslandDef& island, IslandState state);

private:
    std::vector<IslandDef> islands_;
};
