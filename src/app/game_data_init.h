#pragma once
#include "core/start_steps.h"

class GameDataManager;
class UserProfile;

// Fills `hub` with the managers of all game data (pieces, fogs, quests, shops ...) for this player, in the order in
// which they depend on each other. Returns false if the island can't be played. `hub` can also be a second one, for
// another player: the running game keeps its own.
bool FillGameData(GameDataManager& hub, UserProfile& profile);

// Start-up step: creates and fills the GameDataManager of the running game.
class GameDataInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
