// Paying: what features ask of the economy. Until it is installed nobody can afford anything but gifts.
#pragma once
#include "board/board_position.h"
#include "core/service.h"
#include "economy/currency_pair.h"
#include "engine/base/later.h"

class ITransactions : public Object {
public:
    // Does the balance cover the price? With `offer`, a shortage opens the shop for what is missing, and on_accept runs
    // once the player has bought it.
    virtual bool IsCanPurchase(const CurrencyPair& price, bool offer, Later<> on_accept) = 0;
    virtual void Purchase(std::string_view product, int amount, const CurrencyPair& price, Later<bool> on_done) = 0;
    // A reward that the player sees rise from a cell, `delay` seconds from now.
    virtual void EarnAt(BoardPosition, const CurrencyPair& /*reward*/, double /*delay*/) {}
};
class TransactionsService : public QvService<ITransactions> {};

struct CurrencyHelper {
    static bool IsCanPurchase(const CurrencyPair& price, bool offer = false, Later<> on_accept = {}) {
        const auto shop = TransactionsService::Current();
        return shop ? shop->IsCanPurchase(price, offer, std::move(on_accept)) : price.Amount <= 0;
    }
    static void Purchase(std::string_view product, int amount, const CurrencyPair& price, Later<bool> on_done) {
        if (const auto shop = TransactionsService::Current())
            shop->Purchase(product, amount, price, std::move(on_done));
        else on_done(price.Amount <= 0);
    }
    static void EarnAt(BoardPosition from, const CurrencyPair& reward, double delay = 0) {
        if (const auto shop = TransactionsService::Current()) shop->EarnAt(from, reward, delay);
    }
};
