// A panel with the player's balance of a currency, and its limit if there is one. Changes are animated.
//     {"ResourcePanel": {"currency": "Energy", "limit": "EnergyLimit", "shop": "EnergyShopWindow"}}
// A tap opens the shop. The plus button is hidden if that window doesn't exist, or if the panel is "for_money" and the
// device has no store.
#pragma once
#include "engine/ui/controls.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"

class ResourcePanel : public Behaviour {
public:
    static void Describe(Fields<ResourcePanel>& f);
    void OnCreated() override;
    void OnEnabled() override;

protected:
    virtual void OpenShop();
    void OnTap();  // Opens the shop. If the plus is hidden, explains the currency.
    virtual std::string Text(int amount, int limit) const;
    virtual std::string_view LimitColor() const { return {}; }  // A hex value. Empty: the label's colour.
    void Write();                                               // Shows the current amounts without an animation.
    void ShowPlus(bool visible) const;  // Shows or hides the plus. Without a shop, it stays hidden.

private:
    struct Amounts {
        int balance = 0, limit = 0;
        friend bool operator==(const Amounts&, const Amounts&) = default;
    };
    Amounts Now() const;
    void OnChanged(std::string_view currency);
    std::string currency_, limit_, shop_;
    bool for_money_ = false, sold_ = false;
    Handle<Label> label_;
    Handle<Image> icon_;
    Handle<Box> plus_;
    Amounts target_, shown_;
    Connection changes_;
};
