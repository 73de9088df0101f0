// What is kept of the player's account in her island.
#pragma once
#include "core/currency_pair.h"
#include "profile/saved_part.h"

struct SocialSaveComponent : SavedPart<SocialSaveComponent> {
    bool LoginRewardObtained = false;
    void Describe(Members& m) override { m("LoginRewardObtained", LoginRewardObtained); }
};

std::vector<CurrencyPair> LoginReward();  // for signing in, once
std::string LoginRewardAsString();
