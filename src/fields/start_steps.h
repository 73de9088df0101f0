// Start-up step that fetches what belongs to one island only. It has come with the game: what is left to do is to let
// the content of the island that is played be found.
#pragma once
#include "core/start_steps.h"

class GameFieldTilesAssetBundlesInitComponent : public StepLater {
public:
    void Execute() override;
};
