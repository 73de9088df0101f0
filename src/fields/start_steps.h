// Start-up step: loads the asset bundles of the island that will be played, and unloads those of the other islands.
#pragma once
#include "core/start_steps.h"

class GameFieldTilesAssetBundlesInitComponent : public StepLater {
public:
    void Execute() override;
};
