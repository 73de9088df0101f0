// Sells for real money. Whatever happens between the tap and the save, the player has what she paid for, once:
//
// - Nothing is sold while it couldn't be saved, or couldn't be had.
// - The store remembers a purchase until a save holds it: as the goods together with the payment's number, or as a
//   pending one, if she can't have it yet.
// - So after any end of the program either the store tells of it again, or the profile knows of it. What is told again
//   and has a number that is known was had before; an island that comes from another device knows others.
// - A store remembers for all her devices. So it is asked until it says that it has forgotten a payment that was saved;
//   what it tells of from then on is another one for the same.
// - Nothing comes to an island that she may be about to give up: while she has two, she is asked first. If the server
//   was too slow to tell of the other one, it comes once more to that one, where she keeps it.
// - She waits a minute at most, and some seconds once she is back from the store: then she plays, and nothing opens by
//   itself. What the store tells later comes as whatever was pending.
//
// Who signs in between her tap and the word of the store gets nothing of hers (buyers.h), unless it is she: whoever
// signs in from a guest's island is that guest.
//
// Pending ones are offered at a calm moment, and handed out without a charge if she buys the same once more.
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

    void EachSecond();  // looks after what the store has told, and what it should have told

private:
    struct Purchase {
        std::string Product;
        Vec2 From;
        Later<bool> OnEnd;
        enum { Waits, IsAway, IsBack } She = Waits;  // away: at the store, or at her bank
        int Silence = 0;            // of the store, in seconds, since then; none pass while she is away
        bool IsOnlyIsland = false;  // the server knows no other, or was silent when it was asked
    };
    void OnHere(bool is_here);
    void Settle();  // takes what the store has told as soon as the island stands, and offers what is pending
    void OnPaid(const std::string& product);
    void OnFailed(const std::string& product);
    void OnNotOwned(const std::string& product);
    void KeepPrices();
    void Take(std::string product);
    void Provide(std::string key, Vec2 from);  // as it is pending
    void Offer(const std::string& key);
    void Answer(bool paid);
    void GiveUp();
    void OnRestored(bool heard);

    std::shared_ptr<PurchaseController> store_;
    OrderedMap<std::string, std::string> prices_;  // as the store named them last
    Purchase asked_;                               // of the store, the latest; without a product once it was answered
    std::vector<std::string> paid_;                // told, and not in the profile yet
    Later<bool> on_restored_;                      // she has asked what is missing
    bool has_found_ = false;                       // something, since then
    bool has_heard_ = false;                       // that something isn't owned: the store can be reached
};

// Looks after purchases that the store tells of, or the profile brings, at any moment.
class RestoredPurchasesProvider : public Behaviour {
public:
    explicit RestoredPurchasesProvider(Handle<IapManager> store) : store_(store) {}
    void OnStart() override { StartRoutine(Look()); }

private:
    Routine Look();
    Handle<IapManager> store_;
};
