// The capsules of the purse. Each tells what there is of a currency, or how much of its limit, and counts when that
// changes:
//     {"ResourcePanel": {"currency": "Energy", "limit": "EnergyLimit", "shop": "EnergyShopWindow"}}
// The plus opens the shop; while there is none, it is hidden. So it is without a store, where all is "for_money".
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
    void Answer();  // a tap: the shop, or what it is for
    virtual std::string Text(int amount, int limit) const;
    virtual std::string_view LimitColor() const { return {}; }  // none: that of the text
    void Write();                                               // anew, without counting
    void SetOpen(bool open) const;                              // whether it leads to its shop, if there is one

private:
    struct Amounts {
        int there = 0, limit = 0;
        friend bool operator==(const Amounts&, const Amounts&) = default;
    };
    Amounts Now() const;
    void OnChanged(std::string_view currency);
    std::string currency_, limit_, shop_;
    bool for_money_ = false, sold_ = false;
    Handle<Label> label_;
    Handle<Image> icon_;
    Handle<Box> plus_;
    Amounts aim_, shown_;
    Connection changes_;
};
