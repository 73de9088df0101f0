// The device's store, by product id ("iap1"). The store opens some time after the start of the game, and then reports
// the purchases that the game hasn't consumed yet.
//
// The store may lose a response, send it twice, or say "not owned" only because it is offline. So the game asks about
// every product that was bought or reported, until the store says that it isn't owned and can be bought again. Only one
// request per product is open at a time, so that responses can't be mixed up. If the store reports a purchase
// unexpectedly, the game first asks again.
#pragma once
#include <optional>
#include <set>
#include <string>
#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

class PurchaseController : public Object {
public:
    ~PurchaseController() override;
    bool StartService();  // Returns false if the device has no store.

    bool IsOpen() const { return is_open_; }
    std::optional<std::string> GetPrice(std::string_view product) const;
    // False if the store can't be reached, or still has an earlier purchase of this product.
    bool CanPurchase(std::string_view product) const;
    void Purchase(std::string_view product);
    void RestorePurchases();  // Asks the store about all products.
    // Call when the purchase is saved. The store forgets it, and the product can be bought again.
    void Consume(std::string_view product);
    void AskAgain();  // Call once per second.

    Signal<> OnPricesKnown;
    Signal<> OnRestored;  // Raised when no request waits for a response any more.
    // If the store reports a purchase as failed although the player has paid, both signals are raised. OnFailed passes
    // "" if the store names no known product.
    Signal<const std::string&> OnPaid, OnFailed;
    Signal<const std::string&> OnNotOwned;  // The store has no purchase of this product.

private:
    struct Request {
        unsigned Age = 0;      // In seconds. Decides when to ask again, see AskAgain().
        unsigned Timeout = 0;  // Seconds left for the response. 0: no request is open.
        // True if something has changed since the request was sent: its response is ignored, and the request is sent
        // again.
        bool IsOutdated = false;
        // True if the product was reported as paid, but isn't consumed yet.
        bool IsReported = false;
        void Outdate() { IsOutdated = Timeout > 0; }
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
    void Ask(const std::string& store_id);  // Does nothing if a request is open.
    // Closes the open request. Returns false if there was none, or if the response is outdated.
    bool IsResponse(const std::string& store_id);
    void ReportPaid(const std::string& store_id);
    bool is_started_ = false, is_open_ = false, was_restored_ = false;
    int seconds_without_prices_ = 0;             // Since the store opened.
    OrderedMap<std::string, Request> requests_;  // By store id.
    // Store ids of the products reported as paid in this run. The store may report the same payment again: the game
    // then asks before it counts a second purchase.
    std::set<std::string> reported_;
};
