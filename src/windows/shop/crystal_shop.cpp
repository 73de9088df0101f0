#include "windows/shop/crystal_shop.h"
#include "core/currency.h"
#include "core/localization.h"
#include "ui/ui_manager.h"
#include "windows/shop/shop_card.h"

namespace {
class CrystalShopWindow : public Showing<CrystalShop, Popup> {
public:
    static void Describe(Fields<CrystalShopWindow>& f) {
        f.Bind("panel/content/message", &CrystalShopWindow::message_);
        f.Bind("panel/content/inset/list/content", &CrystalShopWindow::cards_);
    }
    void OnShow() override;

private:
    Handle<Label> message_;
    Handle<List> cards_;
};
const InTemplates<CrystalShopWindow, Popup> registered("CrystalShopWindow");

class CrystalCard : public ShopCard {
public:
    static void Describe(Fields<CrystalCard>&) {}

protected:
    void OnBought() override {
        ShopCard::OnBought();
        auto* window = Where()->GetAbove<CrystalShopWindow>();
        if (window && window->Model().IsSingle) window->Close();
    }
};
const InTemplates<CrystalCard, ShopCard> card("CrystalCard");

void CrystalShopWindow::OnShow() {
    SetTitle(LocalizationService::Get("window.shop.crystals.title"));
    message_->SetText(LocalizationService::Get("window.shop.crystals.message"));
    const auto catalogue = GameData<ShopDataManager>();
    cards_->Fill<CrystalCard>(catalogue ? catalogue->Products(Currency::Crystals) : std::vector<ShopDef>());
    cards_->Scroll()->SetPosition({0, 1});
}
}  // namespace
