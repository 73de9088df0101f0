// The device's store, by the ids of the catalogue. It opens some time after the start, and then tells what was paid for
// and never told: it remembers each purchase until the game says that a save holds it.
#pragma once
#include <optional>
#include <string>
#include "engine/base/signal.h"

class PurchaseController : public Object {
public:
    ~PurchaseController() override;
    bool StartService();  // false: this device has no store

    bool IsOpen() const { return is_open_; }
    std::optional<std::string> GetPrice(std::string_view product) const;
    bool CanPurchase(std::string_view product) const;  // not while it remembers one of the same
    void Purchase(std::string_view product) const;
    void RestorePurchases();                          // tells again what it remembers
    void AskIfOwned(std::string_view product) const;  // the same of one: OnPaid, or OnNotOwned
    void Consume(std::string_view product) const;     // a save holds it; it may be bought again

    Signal<> OnPricesKnown;
    Signal<> OnRestored;  // it has told all that it remembers
    Signal<const std::string&> OnPaid, OnFailed;
    Signal<const std::string&> OnNotOwned;  // the answer about a product of which it remembers no purchase

private:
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
    bool is_started_ = false, is_open_ = false, was_restored_ = false;
    std::size_t to_restore_ = 0;  // products about which it hasn't answered yet
};
