// Base class for the cards of a shop. A card shows a product, its price and a button to buy it. If the product can't be
// sold now, the card shows a text instead of the button. For example, a device without a store sells nothing for real
// money.
#pragma once
#include "economy/shop_catalogue.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/list.h"

class ShopCard : public ListItem<ShopDef> {
public:
    static void Describe(Fields<ShopCard>& f);
    void OnCreated() override;
    void OnFill() override;

protected:
    enum class State { OnSale, NotSold, Gone, Locked };
    virtual State Now() const;
    virtual CurrencyPair Price() const { return Item().Price; }  // Override if the price can change.
    virtual std::string ButtonText() const;
    virtual std::string ClosedText(State state) const;  // Shown instead of the buy button.
    virtual void OnClick();
    virtual void OnBought();  // Called when the player has received the goods.
    std::vector<CurrencyPair> Goods() const;
    void Refresh();
    void ShowSticker(const std::string& text, bool green);  // Empty `text`: no sticker.

    Handle<Label> name_, amount_;
    Handle<Box> goods_;
    Handle<SceneObject> green_;
    Handle<Button> buy_;
    // True if the player has bought this product, and can't buy it again until the shop is reopened.
    bool gone_ = false;
    // True during a confirmation, a payment or a video ad. Clicks are ignored then.
    bool busy_ = false;

private:
    void Ask();
    void Buy(Handle<SceneObject> from);
    void BuyForMoney();

    Handle<Image> icon_, seal_;
    Handle<Label> extra_, sticker_;
    Handle<SceneObject> lock_;
    Handle<Button> closed_;
};
