// A card of a shop: goods, what they cost, and the button that buys them. It is grey where nothing sells them: for real
// money without a store.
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
    virtual CurrencyPair Price() const { return Item().Price; }  // today
    virtual std::string ButtonText() const;
    virtual std::string ClosedText(State state) const;  // in place of the button
    virtual void OnClick();
    virtual void OnBought();  // it is the player's, and flies
    std::vector<CurrencyPair> Goods() const;
    void Refresh();
    void ShowSticker(const std::string& text, bool green);  // "": none

    Handle<Label> name_, amount_;
    Handle<Box> goods_;
    Handle<SceneObject> green_;
    Handle<Button> buy_;
    bool gone_ = false;  // bought, and not to be had again while the shop is open
    bool busy_ = false;  // the player is still asked, or somebody else is

private:
    void Ask();
    void Buy(Handle<SceneObject> from);
    void BuyForMoney();

    Handle<Image> icon_, seal_;
    Handle<Label> extra_, sticker_;
    Handle<SceneObject> lock_;
    Handle<Button> closed_;
};
