// The device's store, by the ids of the catalogue. It opens some time after the start, and then tells what was paid for
// and never told: it remembers each purchase until the game says that a save holds it.
//
// It may lose an answer, give one twice, or say "not paid for" because nothing reaches it. So it is asked about
// whatever was begun here, or told, until it has forgotten it and would sell it again: one question at a time about
// each product, that none is overtaken by the next. What it says while nobody waits for it is only a reason to ask.
#pragma once
#include <optional>
#include <set>
#include <string>
#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

class PurchaseController : public Object {
public:
    ~PurchaseController() override;
    bool StartService();  // false: this device has no store

    bool IsOpen() const { return is_open_; }
    std::optional<std::string> GetPrice(std::string_view product) const;
    bool CanPurchase(std::string_view product) const;  // not while it remembers one of the same
    void Purchase(std::string_view product);
    void RestorePurchases();                 // tells again what it remembers
    void Consume(std::string_view product);  // a save holds it; it may be bought again
    void AskAgain();                         // once a second

    Signal<> OnPricesKnown;
    Signal<> OnRestored;  // it has told all that it remembers
    Signal<const std::string&> OnPaid, OnFailed;  // she may have paid though it failed: then both are told
    Signal<const std::string&> OnNotOwned;  // the answer about a product of which it remembers no purchase

private:
    struct Question {
        unsigned Age = 0;         // seconds
        unsigned Patience = 0;    // seconds in which the answer may still come; 0: none is awaited
        bool IsOutdated = false;  // something has happened since: the answer doesn't count, and it is asked anew
        bool IsTold = false;      // that it was paid for, and no save holds it yet
        void Outdate() { IsOutdated = Patience > 0; }
    };
    void OnOpen(const std::string&);
    void OnOpenFailed(const std::string& why);
    void OnInformation(const std::string&);
    void OnAskUser(const std::string& store_id);
    void OnSucceeded(const std::string& store_id);
    void OnPurchaseFailed(const std::string& store_id);
    void OnRestoreSucceeded(const std::string& store_id);
    void OnRestoreFailed(const std::string& store_id);
    void CountRestored();
    void OnPause(bool paused) const;
    void LookForEarlier();
    void Ask(const std::string& store_id);       // unless a question is under way
    bool IsAnswer(const std::string& store_id);  // to a question, which ends with it
    void Tell(const std::string& store_id);
    bool is_started_ = false, is_open_ = false, was_restored_ = false;
    int without_prices_ = 0;                       // seconds, since it opened
    OrderedMap<std::string, Question> questions_;  // by the store's ids
    std::set<std::string> told_;                   // in this run: of these it may say the same once more
};
