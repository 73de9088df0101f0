// What the player owns, pays and earns. Balances change inside the call, all of it or nothing, and listeners of the
// purse (purse.h) hear of it at once; only the picture follows.
//
//     if (CurrencyHelper::Spend({"Mana", 20})) Open();                              // a shortage is told to the player
//     if (CurrencyHelper::Purchase("Workplace", 1, {"Worker", 1})) Start();
//
// Rewards have one road, whoever gives them and whatever they are: currencies are the player's when Grant returns,
// pieces wait in an air ship of the island. What it answers shows them, now or later; whoever lets go of it shows
// nothing.
//
//     CurrencyHelper::Grant(quest.Rewards);
//     CurrencyHelper::Grant(quest.Rewards)->Fly(button_on_screen, {this, &QuestWindow::Close});
//     CurrencyHelper::Grant(piece.CreateRewards)->Rise(cell);
//     if (auto goods = CurrencyHelper::Buy(offer.Products, offer.Price)) goods->Fly(button_on_screen);
#pragma once
#include "economy/earned.h"

struct CurrencyHelper {
    static int Balance(std::string_view currency);
    // With `offer`, a shortage opens the shop for what is missing, and on_bought runs once the player has bought it.
    static bool IsCanPurchase(const CurrencyPair& price, bool offer = false, Later<> on_bought = {});
    static bool IsCanPurchase(const std::vector<CurrencyPair>& prices, bool offer = false);

    // These tell the player what is missing.
    static bool Purchase(std::string_view product, int amount, const CurrencyPair& price);
    static bool Purchase(std::string_view product, int amount, const std::vector<CurrencyPair>& prices);
    static bool Spend(const CurrencyPair& price);

    static std::shared_ptr<Earned> Grant(const std::vector<CurrencyPair>& rewards);
    // Tables that came later may name what this version doesn't know. Nobody may pay for that: it would be lost. And
    // nobody gets mist, or a level by itself, without all that comes with it.
    static bool CanGrant(const std::vector<CurrencyPair>& rewards);
    // None, and nothing happens, when it can't be paid.
    static std::shared_ptr<Earned> Buy(const std::vector<CurrencyPair>& goods, const CurrencyPair& price);
    static void PlaySoundOnPurchase(const std::vector<CurrencyPair>& goods);
};

// Where earned pieces wait until there is ground for them.
class IPieceRewards : public Object {
public:
    virtual void Keep(const std::vector<CurrencyPair>& pieces) = 0;
};
class PieceRewardsService : public QvService<IPieceRewards> {};

// Who sells what the player lacks. Where nobody does, a line of text tells her.
class IShops : public Object {
public:
    // False: it isn't sold. Nothing is missing where the player only wants to look at what there is.
    virtual bool Offer(const CurrencyPair& missing, Later<> on_bought) = 0;
};
class ShopsService : public QvService<IShops> {};
