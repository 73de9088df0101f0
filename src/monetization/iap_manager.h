// Sells products for real money. Even if the game ends at any moment, the player gets each purchase exactly once:
//
// - A purchase only begins if the game can be saved and the player can have the goods now.
// - The store keeps a purchase until the game consumes it. Before that, the game saves the goods together with the
//   payment id (buyers.h). If the player can't have the goods yet, the game saves a pending purchase instead.
// - If the game ends suddenly, either the store reports the purchase again, or the save contains it. If the save has
//   the payment id of a reported purchase, the player already has the goods.
// - The store shares its purchases between all devices of the player. After consuming a purchase, the game asks the
//   store again until it says that the product isn't owned any more. Only a report after that is a new purchase.
// - If the server has another save of the player, the player first chooses one of the two saves, and then gets the
//   goods: otherwise the goods could go to the save that is given up. If the server reports its save too late, and the
//   player chooses that save, they get the goods again there.
// - The player waits for the store's response for a minute at most, or for 10 seconds after returning from the store.
//   Then they can play on, and a later response becomes a pending purchase.
//
// If another player signs in before the store responds, the goods wait for the player who began the purchase
// (buyers.h). A guest who signs in is still the same player.
//
// Pending purchases are offered at a calm moment (core/queue.h). If the player buys the same product before that, they
// get the pending purchase without paying again.
#pragma once
#include "economy/store.h"
#include "engine/scene/scene.h"
#include "monetization/pending_iaps.h"
#include "monetization/purchase_controller.h"

class IapManager : public IStore {
public:
    explicit IapManager(std::shared_ptr<PurchaseController> store);

    std::string PriceText(std::string_view product) const override;
    void Buy(std::string_view product, Vec2 from, Later<bool> on_end) override;
    void Restore(Later<bool> on_end) override;

    // Call once per second. Handles reports of the store, and timeouts.
    void EachSecond();

private:
    struct Purchase {
        std::string Product;
        Vec2 From;
        Later<bool> OnEnd;
        enum { Waits, IsAway, IsBack } Player = Waits;  // IsAway: in another app, such as the store's.
        // Seconds without a response from the store. The count starts again when the player leaves the game or returns.
        int SecondsWaited = 0;
        // True if the server has no other save of the player, or didn't respond.
        bool IsOnlySave = false;
    };
    void OnFocusChanged(bool is_here);
    // Handles the purchases reported by the store, as soon as the island is loaded. Offers pending purchases.
    void Settle();
    void OnPaid(const std::string& product);
    void OnFailed(const std::string& product);
    void OnNotOwned(const std::string& product);
    void KeepPrices();
    void Take(std::string product);
    // Hands out a pending purchase. `key`: its key in PendingIaps.
    void Provide(std::string key, Vec2 from);
    void Offer(const std::string& key);
    void Answer(bool paid);
    void GiveUp();
    void OnRestored(bool heard);

    std::shared_ptr<PurchaseController> store_;
    OrderedMap<std::string, std::string> prices_;  // By product id, as last reported by the store.
    // The purchase that the player waits for. `Product` is empty if there is none.
    Purchase current_;
    std::vector<std::string> paid_;  // Products that were reported as paid, but aren't in the save yet.
    Later<bool> on_restored_;        // Callback of Restore(); null if it isn't running.
    bool has_found_ = false;         // True if Restore() has found a missing purchase.
    // True if the store has reported a product as not owned since the call of Restore(). This shows that the store can
    // be reached.
    bool has_heard_ = false;
};

// Calls IapManager::EachSecond() once per second, because the store may report a purchase at any moment, and a newly
// loaded save may have pending purchases.
class RestoredPurchasesProvider : public Behaviour {
public:
    explicit RestoredPurchasesProvider(Handle<IapManager> store) : store_(store) {}
    void OnStart() override { StartRoutine(Look()); }

private:
    Routine Look();
    Handle<IapManager> store_;
};
