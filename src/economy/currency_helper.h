// The player's balances: use these functions for all purchases, payments and rewards. Balances change before a function
// returns, only the animations come later. If the player can't pay a price in full, nothing changes.
//
//     if (CurrencyHelper::Spend({"Mana", 20})) Open();  // Tells the player if they have too little.
//     if (CurrencyHelper::Purchase("Workplace", 1, {"Worker", 1})) Start();
//
// Grant() gives rewards of all kinds: currencies are added to the balances, pieces arrive in an air ship. The returned
// object can animate the currencies, at once or later. If it is destroyed first, panels show the new balances without
// an animation.
//
//     CurrencyHelper::Grant(quest.Rewards);
//     CurrencyHelper::Grant(quest.Rewards)->Fly(button_on_screen, {this, &QuestWindow::Close});
//     CurrencyHelper::Grant(piece.CreateRewards)->Rise(cell);
//     if (auto goods = CurrencyHelper::Buy(offer.Products, offer.Price)) goods->Fly(button_on_screen);
#pragma once
#include "economy/earned_rewards.h"

struct CurrencyHelper {
    static int Balance(std::string_view currency);
    // Returns true if the player can pay. `offer`: if not, opens the shop for the missing currency. `on_bought` is
    // called if the player buys that currency there.
    static bool IsCanPurchase(const CurrencyPair& price, bool offer = false, Later<> on_bought = {});
    static bool IsCanPurchase(const std::vector<CurrencyPair>& prices, bool offer = false);

    // Spend() pays a price; Purchase() also adds `amount` to the balance of `product`. If the player can't pay, both
    // return false and open the shop for the missing currency.
    static bool Purchase(std::string_view product, int amount, const CurrencyPair& price);
    static bool Purchase(std::string_view product, int amount, const std::vector<CurrencyPair>& prices);
    static bool Spend(const CurrencyPair& price);

    static std::shared_ptr<EarnedRewards> Grant(const std::vector<CurrencyPair>& rewards);
    // Returns false if the player can't receive one of the rewards. Don't sell such rewards.
    // The player can't receive levels, ground, fog, silver mist, or anything whose name this version of the game
    // doesn't know (tables can be newer than the game).
    static bool CanGrant(const std::vector<CurrencyPair>& rewards);
    // Takes the price and grants the goods. If the player can't pay, returns null and changes nothing.
    static std::shared_ptr<EarnedRewards> Buy(const std::vector<CurrencyPair>& goods, const CurrencyPair& price);
    static void PlaySoundOnPurchase(const std::vector<CurrencyPair>& goods);
};

// Keeps earned pieces until there is room on the island. Implemented by AirShipRewards.
class IPieceRewards : public Object {
public:
    virtual void Keep(const std::vector<CurrencyPair>& pieces) = 0;
};
class PieceRewardsService : public QvService<IPieceRewards> {};

// Opens the shop that sells a currency. If no shop does, a line of text tells the player what is missing.
class IShops : public Object {
public:
    // Returns false if no shop sells this currency. An amount of 0 means that the player only opens the shop, without
    // needing anything.
    virtual bool Offer(const CurrencyPair& missing, Later<> on_bought) = 0;
};
class ShopsService : public QvService<IShops> {};
