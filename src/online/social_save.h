// The part of a save that belongs to the player's account.
#pragma once
#include "core/currency_pair.h"
#include "online/client_support.h"
#include "profile/saved_part.h"

struct SocialSaveComponent : SavedPart<SocialSaveComponent> {
    bool LoginRewardObtained = false;
    std::optional<ClientSupportDef> Support;  // A patch from the support team that isn't applied yet.
    void Describe(Members& m) override {
        m("LoginRewardObtained", LoginRewardObtained);
        if (m.Reading() || Support) m("Support", Support);
    }
};

std::vector<CurrencyPair> LoginReward();  // Given once, for signing in.
std::string LoginRewardAsString();
