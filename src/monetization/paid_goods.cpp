// What the store's products bring: crystals, a builder, an island.
#include <algorithm>
#include "board/board_controller.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "economy/shop_catalogue.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "fields/islands_data_manager.h"
#include "world/islands_for_sale.h"

namespace {
template <class Part>
Handle<Part> OnBoard() {
    const auto boards = BoardService::Current();
    const auto board = boards ? boards->FirstBoard() : nullptr;
    return board ? board->GetComponent<Part>() : nullptr;
}
std::optional<ShopDef> InShop(std::string_view tab, std::string_view product) {
    const auto catalogue = GameData<ShopDataManager>();
    for (auto& def : catalogue ? catalogue->Products(tab) : std::vector<ShopDef>())
        if (def.PurchaseKey == product) return std::move(def);
    return {};
}

const PaidGoods kCrystals([](std::string_view product) -> PaidGoods::Give {
    const auto pack = InShop(Currency::Crystals, product);
    if (!pack) return {};
    return [pack](Vec2 from) {
        auto goods = pack->Products;
        goods.insert(goods.end(), pack->Extras.begin(), pack->Extras.end());
        CurrencyHelper::Grant(goods)->Fly(from);
    };
});

const PaidGoods kBuilders([](std::string_view product) -> PaidGoods::Give {
    const auto workers = OnBoard<WorkersComponent>();
    if (!InShop(Currency::Worker, product) || !workers || workers->Extra->IsStarted) return {};
    return [workers](Vec2 from) {
        workers->InitExtra();
        workers->FlyExtra(from);
    };
});

const PaidGoods kIslands([](std::string_view product) -> PaidGoods::Give {
    const auto table = GameData<IslandsDataManager>();
    const auto islands = OnBoard<IslandsForSale>();
    if (!table || !islands) return {};
    const auto found = std::ranges::find(table->Islands(), product, &IslandDef::PurchaseKey);
    const auto index = static_cast<std::size_t>(found - table->Islands().begin());
    if (islands->GetState(index) != IslandState::Offered) return {};
    return [islands, index](Vec2) { islands->Open(index); };
});
}  // namespace
