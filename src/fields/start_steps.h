// Start-up step that fetches the ground of the current field. A stand-in until it is built: it has come with the game.
#pragma once
#include "core/start_steps.h"

class GameFieldTilesAssetBundlesInitComponent : public StepLater {};
