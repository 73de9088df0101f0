#include "online/social_save.h"
#include "core/currency.h"
#include "economy/currency_text.h"

namespace {
const InRecords<SocialSaveComponent> registered("SocialSaveComponent");
}

std::vector<CurrencyPair> LoginReward() { return {{Currency::Coins, 100}}; }
std::string LoginRewardAsString() { return CurrencyText::Of(LoginReward(), "  "); }
