// Base class of windows that sell one active offer. It shows the prices and the time left, handles the buy button, and
// closes the window when the offer ends. Call Follow() in OnShow() and Unfollow() in OnClose().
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
    // Shows the offer's price and time left, until Unfollow(). Returns null if there is no such offer.
    const OfferDef* Follow(const std::string& uid);
    void Unfollow();
    bool IsThere() const;

    Handle<Label> sale_;
    Handle<Button> buy_;

private:
    void ShowTime();
    Handle<Label> buy_label_, time_, price_, old_price_;
    Handle<SceneObject> old_price_place_;
    Handle<OfferDataManager> offers_;  // Null after a reload of the island.
    std::string uid_;
    bool busy_ = false;
    Connection ticks_, changes_;
};
