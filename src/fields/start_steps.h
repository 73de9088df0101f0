// Start-up step that opens what belongs to one island only, and lets go of what belongs to the others.
#pragma once
#include "core/start_steps.h"

class GameFieldTilesAssetBundlesInitComponent : public StepLater {
public:
    void Execute() override;
};
