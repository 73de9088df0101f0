// Energy: work on the board costs energy. It refills point by point up to its limit, also while the game is closed. The
// main island and the event islands have separate energy. Each board has one EnergyComponent.
//
//     board.GetComponent<EnergyComponent>()->Timer->OnTimeChanged ...
#pragma once
#include "core/timer.h"
#include "economy/currency_helper.h"
#include "economy/shop_catalogue.h"

struct CurrencySaveComponent;

struct EnergyKind;

class EnergyComponent : public Component<EnergyComponent, ECSEntity> {
public:
    static std::shared_ptr<EnergyComponent> Main();
    static std::shared_ptr<EnergyComponent> OfEvents();
    explicit EnergyComponent(const EnergyKind& kind) : kind_(kind) {}

    // The balance, including points that have refilled while the player was on another island. `energy`:
    // Currency::Energy or Currency::EventEnergy.
    static int BalanceByNow(std::string_view energy);
    static bool IsFullByNow(std::string_view energy);
    // Call before granting `reward`. If it lifts energy above the limit, first adds the points that are due: no board
    // would add them later.
    static void AddDueRefill(const CurrencyPair& reward);

    // Name of the currency: Energy, or EventEnergy on event islands.
    std::string_view Name() const;
    // Name of the currency whose balance is the limit of energy.
    std::string_view LimitName() const;
    bool CheckIsNeed() const;  // True if energy is below the limit.
    void Add(int amount);      // Adds points up to the limit. Does nothing if there are more already.
    void Refill() { Add(Limit()); }

    Handle<TimerComponent> Timer;  // Runs until the next point is added. Stopped while energy is full.
    // While this timer runs, work costs no energy. Null on event islands.
    Handle<TimerComponent> Infinity;
    // Refills energy at once. `Infinity` starts when the picture has flown from the point `screen` to the energy panel.
    void BeginInfinity(int seconds, const std::string& picture, Vec2 screen);
    int RefillDelay() const;  // Seconds per point. 0: energy doesn't refill.

    // The price of energy rises when the player buys several large packs, and is reset after a day (`Cooldown`).
    int PurchaseStep() const;  // Factor for the prices: 1 to 3.
    // Counts a purchase of energy, which may raise the price. Call after each purchase.
    void IncrementPrice(const ShopDef& bought);
    // All packs for sale. If the player can't afford the full pack, there is also one with as many points as their
    // coins buy.
    std::vector<ShopDef> Products() const;
    Handle<TimerComponent> Cooldown;

    void OnRegisterEntity(ECSEntity& board) override;

private:
    int Balance() const { return CurrencyHelper::Balance(Name()); }
    int Limit() const { return CurrencyHelper::Balance(LimitName()); }
    Handle<TimerComponent> NewTimer();
    void CatchUp(CurrencySaveComponent& save);
    void StartRefillTimer(DateTime start);
    void OnRefillTimer();
    void OnBalance(std::string_view currency);
    void ResetPrice();
    void StartCooldown(DateTime start);
    void SaveInfinity() const;
    const EnergyKind& kind_;
};
