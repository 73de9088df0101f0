// What is sold for real money, by the ids of the catalogue ("iap1"). The store is built far above (monetization/).
// Where there is none, nothing has a price and nothing can be bought: whatever would sell it hides.
//
//     if (StoreService::PriceText(offer.PurchaseKey).empty()) return Hide();
//     StoreService::Current()->Buy(offer.PurchaseKey, ScreenPoint(*button->box), {this, &OfferWindow::OnAnswer});
//
// Who sells hands out nothing. What a product brings is said once, and comes the same way whether the store answers at
// once, hours later, or when the game starts again:
//
//     const PaidGoods kTea([](std::string_view product) -> PaidGoods::Give {
//         if (product != "iap26") return {};
//         return [](Vec2 from) { CurrencyHelper::Grant({{"Energy", 280}})->Fly(from); };
//     });
#pragma once
#include <algorithm>
#include <functional>
#include <string>
#include "core/service.h"
#include "engine/base/geometry.h"
#include "engine/base/later.h"

class IStore : public Object {
public:
    // Empty for what it never sells; three question marks until it has named one.
    virtual std::string PriceText(std::string_view product) const = 0;
    // The goods fly from that point of the screen. Answers true once they are the player's. False: nothing was sold, or
    // the store is still silent some seconds after she is back from it, or as she buys something else. What it tells
    // later is offered to her at a calm moment. What went wrong she is told here, unless she plays on by then. No
    // answer comes if the island is loaded anew, which closes all windows.
    virtual void Buy(std::string_view product, Vec2 from, Later<bool> on_end) = 0;
    // Offers at a calm moment what was paid for and never came; false: nothing is missing. Or tells that it has to
    // wait, or why nobody knows.
    virtual void Restore(Later<bool> on_end) { on_end(false); }
};
class StoreService : public QvService<IStore> {
public:
    static std::string PriceText(std::string_view product) {
        const auto store = Current();
        return store ? store->PriceText(product) : "";
    }
    static constexpr std::string_view kNotNamedYet = "???";
    static bool KnowsPrice(std::string_view product) {
        const auto price = PriceText(product);
        return !price.empty() && price != kNotNamedYet;
    }
};

class PaidGoods {
public:
    using Give = std::function<void(Vec2 from)>;  // hands out all of it in that call: a save holds it, or nothing
    // None: it isn't one of these, or can't be had now. Then it is kept for her, and this is asked again.
    using Find = Give (*)(std::string_view product);
    using Ask = bool (*)(std::string_view product);
    // is_had: she has the only one that there is. Paid for once more, on another device, it never comes.
    explicit PaidGoods(Find find, Ask is_had = nullptr) { All().push_back({find, is_had}); }
    static Give Of(std::string_view product) {
        for (const auto& goods : All())
            if (auto give = goods.find(product)) return give;
        return {};
    }
    static bool AreHad(std::string_view product) {
        return std::ranges::any_of(All(), [&](auto& goods) { return goods.is_had && goods.is_had(product); });
    }

private:
    struct Kind {
        Find find;
        Ask is_had;
    };
    static std::vector<Kind>& All() {
        static std::vector<Kind> all;
        return all;
    }
};
