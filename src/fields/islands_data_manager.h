// Small islands for sale beside the one that is played.
#pragma once
#include "core/game_data.h"
#include "fields/island_def.h"

class IslandsDataManager : public Component<IslandsDataManager, DataManager> {
public:
    void Reload() override;
    const std::vector<IslandDef>& Islands() const { return islands_; }

private:
    std::vector<IslandDef> islands_;
};
