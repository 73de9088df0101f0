// What all windows of one running offer share: its prices, its time, and the button that buys it. They close once it is
// over.
#pragma once
#include "monetization/offer_data_manager.h"
#include "ui/window.h"

class OfferPopup : public Popup {
public:
    static void Describe(Fields<OfferPopup>& f);
    void OnClickToBuy();
    void OnBack() override {
        if (!busy_) Close();
    }

protected:
    const OfferDef* Follow(const std::string& uid);  // none: there is no such offer
    void Unfollow();
    bool IsThere() const;

    Handle<Label> sale_;
    Handle<Button> buy_;

private:
    void ShowTime();
    Handle<Label> buy_label_, time_, price_, old_price_;
    Handle<SceneObject> old_price_place_;
    Handle<OfferDataManager> offers_;  // none once the island is loaded anew
    std::string uid_;
    bool busy_ = false;
    Connection ticks_, changes_;
};
