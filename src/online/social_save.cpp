#include "online/social_save.h"
#include "core/currency.h"
#include "core/localization.h"

namespace {
const InRecords<SocialSaveComponent> registered("SocialSaveComponent");
}

std::vector<CurrencyPair> LoginReward() { return {{std::string(Currency::Coins), 100}}; }
std::string LoginRewardAsString() {
    std::string all;
    for (const auto& [currency, amount] : LoginReward())
        all += Format("{0}<sprite name=icon_{1}>{2}", all.empty() ? "" : "  ", currency, amount);
    return all;
}
