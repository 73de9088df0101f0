// Offers: packs for real money that come at the right moment, and go again. From configs/offers.data; offer_kinds.cpp
// says when each begins and what ends it before its time.
//
// None begins while the store doesn't know its price, so a game without a store uses none up. None comes up right after
// another window. What was bought is handed out by the store (economy/store.h), together with the mark that it was.
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"
#include "monetization/offer_save.h"

struct OfferSale {  // inside OfferDef, clang would know no optional one there
    float Value = 0;
    std::string Type;
    void Describe(Members& m) { m("Value", Value)("Type", Type); }
};

struct OfferDef {
    struct Reward {
        std::string Currency;
        int Amount = 0;
        std::string RewardIcon;  // empty: that of the currency or piece
        void Describe(Members& m) { m("Currency", Currency)("Amount", Amount)("RewardIcon", RewardIcon); }
    };
    struct Condition {
        std::string Name, Target;
        void Describe(Members& m) { m("Name", Name)("Target", Target); }
    };
    std::string Uid;    // of a sleeping islander's offer: "HeroBoost1-3000400"
    std::string Field;  // the island on which it is made
    std::string OfferIcon;
    std::vector<Reward> RewardsDef;
    CurrencyPair Price;  // where the store names none
    float Duration = 0;  // seconds; 0: until it is bought or declined
    std::vector<Condition> Conditions;
    std::optional<OfferSale> SaleDef;
    std::string Hero;  // who speaks for it: a piece, or an islander
    std::string PurchaseKey, SaleKey, AnalyticsId;
    void Describe(Members& m);

    std::vector<CurrencyPair> Rewards() const;
    std::string Target(std::string_view condition) const;  // empty without such a condition
    std::string BaseUid() const { return Uid.substr(0, Uid.find('-')); }
    int Character() const;  // the islander whom it helps to wake; -1: none
};

class OfferDataManager : public Component<OfferDataManager, DataManager> {
public:
    void Reload() override;
    void Run();  // once the island stands

    const OfferDef* GetOfferDef(std::string_view uid) const;
    // Several share a product: then the one that she chose, or one that runs.
    const OfferDef* GetOfferDefByPurchaseKey(std::string_view product) const;
    std::vector<const OfferDef*> GetCurrentFieldActiveOffers() const;  // the latest one last
    bool IsOfferActive(std::string_view uid) const;
    std::optional<DateTime> EndOf(std::string_view uid) const;  // none: it has no time, or doesn't run

    void Open(const std::string& uid);       // its window: she has asked for it
    void ShowPopup(const std::string& uid);  // the same by itself, at the next calm moment
    // She is about to buy it, in the window that reports name so.
    void Choose(const std::string& uid, std::string_view place) {
        chosen_ = uid;
        place_ = place;
    }
    std::string_view SoldAt(std::string_view uid) const { return uid == chosen_ ? place_ : kPlace; }
    static constexpr std::string_view kPlace = "shop_offer";  // its own window
    void EndOffer(const std::string& uid, bool is_buy);
    void BuyOffer(const std::string& uid);

    Signal<> OnChanged;  // one began or ended
    Signal<> OnSecond;   // they have less time

private:
    void Check();
    void StartOffer(const OfferDef& def);
    void ComeBackTo(std::vector<std::string> running);
    void ShowNext();
    std::vector<OfferDef> defs_;
    std::vector<std::string> unpriced_;  // ran as the island came up, and the store hasn't named their price yet
    std::vector<std::string> news_;      // that she hasn't been shown yet
    int calm_ = 0;                       // seconds without a window
    std::string chosen_, place_;
};

// Their windows: in the one somebody speaks for it, and it opens as the offer begins; the other is for those that the
// main screen has no icon for.
struct SpecialOffer {
    static constexpr auto kWindow = "SpecialOfferWindow";
    std::string Uid;
};
struct TreasureOffer {
    static constexpr auto kWindow = "OfferWindow";
    std::string Uid;
};
