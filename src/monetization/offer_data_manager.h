// Offers: goods for real money that are sold for some time, or until the player declines them. Loaded from
// configs/offers.data. offer_kinds.cpp decides when an offer begins, and what ends it early.
//
// An offer begins only if the store knows its price. So without a store, no offer is used up. The window of an offer
// usually opens when no other window was open for 10 seconds. The goods are handed out like all purchases
// (economy/store.h), and the same save marks the offer as bought.
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"
#include "monetization/offer_save.h"

// This struct isn't inside OfferDef, because clang can't compile a std::optional of a struct that is defined there.
struct OfferSale {
    float Value = 0;
    std::string Type;
    void Describe(Members& m) { m("Value", Value)("Type", Type); }
};

struct OfferDef {
    struct Reward {
        std::string Currency;
        int Amount = 0;
        std::string RewardIcon;  // Empty: the icon of the currency or piece.
        void Describe(Members& m) { m("Currency", Currency)("Amount", Amount)("RewardIcon", RewardIcon); }
    };
    struct Condition {
        std::string Name, Target;
        void Describe(Members& m) { m("Name", Name)("Target", Target); }
    };
    // For example "energy1". If each islander has an offer of this kind: "HeroBoost1-3000400".
    std::string Uid;
    std::string Field;  // The island where the offer is made, or "any".
    std::string OfferIcon;
    std::vector<Reward> RewardsDef;
    CurrencyPair Price;  // In dollars, for analytics. Players see the store's price.
    float Duration = 0;  // In seconds. 0: until bought or declined.
    std::vector<Condition> Conditions;
    std::optional<OfferSale> SaleDef;
    std::string Hero;  // The islander who presents the offer, as a piece: "NPC_A".
    std::string PurchaseKey, SaleKey, AnalyticsId;
    void Describe(Members& m);

    std::vector<CurrencyPair> Rewards() const;
    std::string Target(std::string_view condition) const;  // Empty if there is no such condition.
    std::string BaseUid() const { return Uid.substr(0, Uid.find('-')); }
    // Piece type of the islander whom the offer helps to wake. -1 if none.
    int Character() const;
};

class OfferDataManager : public Component<OfferDataManager, DataManager> {
public:
    void Reload() override;
    void Run();  // Starts the timer that begins and ends offers. Call when the island is loaded.

    const OfferDef* GetOfferDef(std::string_view uid) const;
    // Several offers may sell the same product. Returns the one set by Choose() if it is active, else another active
    // one, else any of them. Null if no offer sells the product.
    const OfferDef* GetOfferDefByPurchaseKey(std::string_view product) const;
    std::vector<const OfferDef*> GetCurrentFieldActiveOffers() const;  // In the order in which they began.
    bool IsOfferActive(std::string_view uid) const;
    // When the offer ends. Empty if it isn't active or has no time limit.
    std::optional<DateTime> EndOf(std::string_view uid) const;

    void Open(const std::string& uid);       // Opens the offer's window at once.
    void ShowPopup(const std::string& uid);  // Opens the window at the next calm moment.
    // Notes which offer the player is buying. Call when they tap the buy button. `place`: the name of the window in
    // analytics.
    void Choose(const std::string& uid, std::string_view place) {
        chosen_ = uid;
        place_ = place;
    }
    std::string_view SoldAt(std::string_view uid) const { return uid == chosen_ ? place_ : kPlace; }
    static constexpr std::string_view kPlace = "shop_offer";  // Analytics name of the offer's own window.
    void EndOffer(const std::string& uid, bool is_buy);
    // Marks the offer as bought and ends it. To start a purchase, call IStore::Buy() instead.
    void BuyOffer(const std::string& uid);

    // Raised when an offer begins or ends, or when its price becomes known.
    Signal<> OnChanged;
    Signal<> OnSecond;  // Raised once per second, so that windows can show the time left.

private:
    void Check();
    void StartOffer(const OfferDef& def);
    void ComeBackTo(std::vector<std::string> running);
    void ShowNext();
    std::vector<OfferDef> defs_;
    // Active offers from the save. They are hidden until the store reports their price.
    std::vector<std::string> unpriced_;
    std::vector<std::string> unseen_;  // Offers whose window still has to open.
    int seconds_without_window_ = 0;
    std::string chosen_, place_;
};

// The two windows that show an offer. SpecialOfferWindow has an islander who presents it. It opens by itself when the
// offer begins, and from the first two offer icons on the main screen. The third icon opens OfferWindow.
struct SpecialOffer {
    static constexpr auto kWindow = "SpecialOfferWindow";
    std::string Uid;
};
struct PlainOffer {
    static constexpr auto kWindow = "OfferWindow";
    std::string Uid;
};
