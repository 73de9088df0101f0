// Sets up the profile and purse of a new player, until the end of the scope.
//     FullPurse purse({{"Coins", 50}});
#pragma once
#include "economy/purse.h"
#include "profile/fresh_profile.h"
#include "profile/profile_manager.h"
#include "profile/user_purchases.h"

struct FullPurse {
    explicit FullPurse(const std::vector<CurrencyPair>& balances = {}) {
        ProfileService::SetManager(New<ProfileManager>(nullptr, DefaultProfileBuilder::Create()));
        PurseService::SetManager(New<Purse>());
        for (const auto& [currency, amount] : balances) (*this)[currency].Amount = amount;
    }
    ~FullPurse() {
        PurseService::SetManager(nullptr);
        ProfileService::SetManager(nullptr);
    }
    StorageItem& operator[](std::string_view currency) const {
        return ProfileService::Current()->CurrentProfile()->GetStorageItem(currency);
    }
};
