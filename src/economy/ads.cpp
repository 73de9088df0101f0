#include "economy/ads.h"
#include "core/currency.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "profile/field_names.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

std::string_view AdPlace::EnergyShopHere() {
    const bool home = ProfileService::Current()->CurrentProfile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME;
    return home ? EnergyShop : EnergyShopOfEvents;
}

bool AdsService::IsLocked() {
    const auto constants = GameData<ConstantsDataManager>();
    return constants && CurrencyHelper::Balance(Currency::Level) < constants->StartLevelAD;
}
