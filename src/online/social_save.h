// What is kept of the player's account in her island.
#pragma once
#include "core/currency_pair.h"
#include "online/client_support.h"
#include "profile/saved_part.h"

struct SocialSaveComponent : SavedPart<SocialSaveComponent> {
    bool LoginRewardObtained = false;
    std::optional<ClientSupportDef> Support;  // was opened, and hasn't taken its place yet
    void Describe(Members& m) override {
        m("LoginRewardObtained", LoginRewardObtained);
        if (m.Reading() || Support) m("Support", Support);
    }
};

std::vector<CurrencyPair> LoginReward();  // for signing in, once
std::string LoginRewardAsString();
