#pragma once
#include "core/start_steps.h"

class GameDataManager;
class UserProfile;

// Lets all managers of design data load into a hub, for this player, in the order in which they build on each other.
// Whether the island can be played. Besides the live hub there may be others: two players' games can be compared.
bool FillGameData(GameDataManager& hub, UserProfile& profile);

// Makes the live hub.
class GameDataInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
