// The shops, and windows in which one thing is had for another.
#include "economy/compensations.h"
#include "economy/currency_helper.h"
#include "economy/exchange.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "engine/app/moment.h"
#include "engine/ui/controls.h"
#include "ui/hint_arrows.h"
#include "ui/list.h"
#include "ui/ui_manager.h"

namespace {
class Store : public IStore {  // one that is open
public:
    std::string PriceText(std::string_view product) const override {
        constexpr std::pair<std::string_view, const char*> kPrices[] = {
            {"iap1", "$1.99"},  {"iap2", "$4.99"},  {"iap3", "$9.99"},  {"iap4", "$19.99"}, {"iap5", "$49.99"},
            {"iap6", "$59.99"}, {"iap15", "$2.99"}, {"iap16", "$3.99"}, {"iap17", "$4.99"}};
        for (const auto& [id, price] : kPrices)
            if (id == product) return price;
        return "";
    }
    void Buy(std::string_view, Later<bool> on_end) override { on_end(false); }
};

template <class Model>
void Show(const Model& model) {
    Moment::Show("main");
    UIService::Current()->ShowWindow(model);
    Moment::Frames(60);
}
const Moment closed("shop-closed", [] { Show("HardShopWindow"); });
const Moment shop("shop", [] {
    StoreService::SetManager(New<Store>());
    Show("HardShopWindow");
});
const Moment shop_end("shop-more", [] {
    Moment::Show("shop");
    UIService::Current()->GetShowed("HardShopWindow")->Where()->GetBelow<List>()->Scroll()->SetPosition({1, 1});
    Moment::Frames(10);
});
const Moment energy("energy", [] { Show("EnergyShopWindow"); });
const Moment dearer("energy-dearer", [] {
    Moment::Show("energy");
    CurrencyHelper::Grant({{"EnergyStep", 3}, {"Coins", 400}});
    Moment::Frames(60);
});
const Moment exchange("exchange", [] { Show(Exchange{{{"PR_C5", 2}, {"PR_A5", 4}}, CurrencyPair{"Coins", 96}}); });
const Moment convert("convert", [] { Show(Conversion{{"PR_C5", 7}, {"Coins", 14}}); });
const Moment owed("owed", [] { Show(Compensation{"MonumentMigration", {{"Crystals", 170}}}); });
const Moment builder("extra-builder", [] { Show(ExtraWorkerOffer{}); });
const Moment builder_again("extra-builder-sale", [] {
    StoreService::SetManager(New<Store>());
    Moment::Show("main");
    CurrencyHelper::Grant({{"WorkerBuyCount", 1}});
    UIService::Current()->ShowWindow(ExtraWorkerOffer{});
    Moment::Frames(60);
});
const Moment builder_leaves("extra-builder-leaves", [] { Show(ExtraWorkerOffer{ExtraWorkerState::Leaving}); });
const Moment coins("coins-short", [] {
    Moment::Show("main");
    CurrencyHelper::IsCanPurchase({"Coins", 1000}, true, Always{[] {}});
    Moment::Frames(60);
});
const Moment bubbles("bubbles", [] {
    Moment::Show("main");
    const auto panels = UIService::Current()->GetShowed("ResourcePanelWindow");
    auto& hints = panels->Hints();
    hints.ShowBubble(*panels->Where()->Find("#ResourcePanelContainerDownCoins"), "Coins", -1, {0, -300});
    hints.ShowBubble(*panels->Where()->Find("#ResourcePanelContainerDownWorker"),
                     "Whoever has nothing to do naps here, and wakes up as soon as there is a job.", -1, {0, -300});
    Moment::Frames(40);
});
}  // namespace
