// Sells products for real money. Products have the ids of the catalogue, such as "iap1". Implemented by
// monetization/iap_manager.h. On devices without a store, Current() is null and PriceText() is empty: hide everything
// that would sell a product.
//
//     if (StoreService::PriceText(offer.PurchaseKey).empty()) return Hide();
//     StoreService::Current()->Buy(offer.PurchaseKey, ScreenPoint(*button->box), {this, &OfferWindow::OnAnswer});
//
// Callers of Buy() don't hand out the goods. PaidGoods defines once what a product gives, whether the store responds at
// once, hours later or after a restart of the game:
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
    // Empty if the store doesn't sell the product. "???" until the store has sent its price.
    virtual std::string PriceText(std::string_view product) const = 0;
    // Starts a purchase. The goods fly from the point `from` of the screen. If there is an error, Buy() tells the
    // player.
    // Calls `on_end(true)` when the player has the goods.
    // Calls `on_end(false)` if nothing was sold, if the store doesn't respond in time, or if the player starts another
    // purchase. If the payment succeeds later, the player is offered the goods then.
    // If the island is reloaded meanwhile, which closes all windows, `on_end` may never be called.
    virtual void Buy(std::string_view product, Vec2 from, Later<bool> on_end) = 0;
    // Looks for products that the player has paid for but never received.
    // If there are any, calls `on_end(true)` and offers them to the player at a calm moment. Otherwise calls
    // `on_end(false)`.
    // If the store doesn't respond, or the goods can't be given yet, a message tells the player, and `on_end` isn't
    // called.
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
    // Must hand out all goods before it returns, so that a save has either all of them or none.
    using Give = std::function<void(Vec2 from)>;
    // Returns null if this function doesn't know the product, or if the product can't be given now. A product that
    // can't be given now is kept for the player, and this function is called again later.
    using Find = Give (*)(std::string_view product);
    using Ask = bool (*)(std::string_view product);
    // `is_owned`: returns true if the player already has a product that exists only once, such as an island. If they
    // pay for it again on another device, they get nothing more.
    explicit PaidGoods(Find find, Ask is_owned = nullptr) { All().push_back({find, is_owned}); }
    static Give Of(std::string_view product) {
        for (const auto& goods : All())
            if (auto give = goods.find(product)) return give;
        return {};
    }
    static bool IsOwned(std::string_view product) {
        return std::ranges::any_of(All(), [&](auto& goods) { return goods.is_owned && goods.is_owned(product); });
    }

private:
    struct Kind {
        Find find;
        Ask is_owned;
    };
    static std::vector<Kind>& All() {
        static std::vector<Kind> all;
        return all;
    }
};
