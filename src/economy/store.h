// What is sold for real money, by the ids of the catalogue ("iap1"). The store is built far above (monetization/);
// while there is none, nothing has a price and nothing can be bought.
#pragma once
#include <string>
#include "core/service.h"
#include "engine/base/later.h"

class IStore : public Object {
public:
    virtual std::string PriceText(std::string_view product) const = 0;  // empty while the store doesn't know it
    // Answers once, true when it was paid; what it pays for is the buyer's to grant in that very call.
    virtual void Buy(std::string_view product, Later<bool> on_end) = 0;
};
class StoreService : public QvService<IStore> {
public:
    static std::string PriceText(std::string_view product) {
        const auto store = Current();
        return store ? store->PriceText(product) : "";
    }
};
