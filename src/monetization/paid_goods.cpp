// Defines what the player gets for the store's products: crystals, an extra builder or an island. For offers, see
// offer_data_manager.cpp.
#include <algorithm>
#include "board/first_board.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "economy/shop_catalogue.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "fields/islands_data_manager.h"
#include "world/neighbours/islands_for_sale.h"

namespace {
std::optional<ShopDef> InShop(std::string_view tab, std::string_view product) {
    const auto catalogue = GameData<ShopDataManager>();
    for (auto& def : catalogue ? catalogue->Products(tab) : std::vector<ShopDef>())
        if (def.PurchaseKey == product) return std::move(def);
    return {};
}
void Report(const char* place, const std::string& what, const ShopDef& sold, const std::vector<CurrencyPair>& goods) {
    AnalyticsService::Current()->SendPurchase(place, what, {sold.Price}, goods);
}

const PaidGoods kCrystals([](std::string_view product) -> PaidGoods::Give {
    const auto pack = InShop(Currency::Crystals, product);
    if (!pack) return {};
    return [pack](Vec2 from) {
        auto goods = pack->Products;
        goods.insert(goods.end(), pack->Extras.begin(), pack->Extras.end());
        CurrencyHelper::PlaySoundOnPurchase(goods);
        CurrencyHelper::Grant(goods)->Fly(from);
        Report("shop_premium", "crystals" + std::to_string(pack->Price.Amount), *pack, goods);
    };
});

const PaidGoods kBuilders([](std::string_view product) -> PaidGoods::Give {
    const auto workers = BoardPart<WorkersComponent>();
    const auto offer = InShop(Currency::Worker, product);
    if (!offer || !workers || workers->Extra->IsStarted) return {};
    return [workers, offer](Vec2 from) {
        workers->InitExtra();
        workers->FlyExtra(from);
        Report("screen_worker", "extra_worker", *offer, offer->Products);
    };
});

std::optional<std::size_t> IslandIn(IslandState state, std::string_view product) {
    const auto table = GameData<IslandsDataManager>();
    const auto islands = BoardPart<IslandsForSale>();
    if (!table || !islands) return {};
    const auto found = std::ranges::find(table->Islands(), product, &IslandDef::PurchaseKey);
    const auto index = static_cast<std::size_t>(found - table->Islands().begin());
    if (found == table->Islands().end() || islands->GetState(index) != state) return {};
    return index;
}
const PaidGoods kIslands(
    [](std::string_view product) -> PaidGoods::Give {
        const auto index = IslandIn(IslandState::Offered, product);
        if (!index) return {};
        return [index](Vec2) { BoardPart<IslandsForSale>()->Open(*index); };
    },
    [](std::string_view product) { return IslandIn(IslandState::Paid, product).has_value(); });
}  // namespace
