#include "economy/ads.h"
#include "core/currency.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"

bool AdsService::IsLocked() {
    const auto constants = GameData<ConstantsDataManager>();
    return constants && CurrencyHelper::Balance(Currency::Level) < constants->StartLevelAD;
}
