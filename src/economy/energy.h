// Energy: work on the board costs it, and it comes back point by point up to its limit, also while the app is away. The
// main island has one kind, islands of events another. A board has one of these components.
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

    // Of either kind, also while another island is played: with what has come back since.
    static int BalanceByNow(std::string_view energy);
    static bool IsFullByNow(std::string_view energy);

    std::string_view Name() const;       // the currency
    std::string_view LimitName() const;  // what it fills up to is a balance, too
    bool CheckIsNeed() const;            // there is less than that
    void Add(int amount);                // up to the limit; what more there is stays as it is
    void Refill() { Add(Limit()); }

    Handle<TimerComponent> Timer;     // until the next point; runs while energy is needed
    Handle<TimerComponent> Infinity;  // while it runs, work costs none. Only of the main island
    // Full at once, and endless from when that picture has flown from there to its panel.
    void BeginInfinity(int seconds, const std::string& picture, Vec2 screen);
    int RefillDelay() const;  // seconds for a point; 0: none comes back

    // Packs of energy grow dearer with each that was bought, and are cheap again the next day.
    int PurchaseStep() const;  // what their price is multiplied by: 1 to 3
    void IncrementPrice(const ShopDef& bought);
    std::vector<ShopDef> Products() const;  // for sale; single points as many as the coins suffice for
    Handle<TimerComponent> Cooldown;

    void OnRegisterEntity(ECSEntity& board) override;

private:
    int Balance() const { return CurrencyHelper::Balance(Name()); }
    int Limit() const { return CurrencyHelper::Balance(LimitName()); }
    Handle<TimerComponent> NewTimer();
    void CatchUp(CurrencySaveComponent& save);
    void StartStep(DateTime start);
    void OnStepOver();
    void OnBalance(std::string_view currency);
    void ResetPrice();
    void StartCooldown(DateTime start);
    void KeepInfinity() const;
    const EnergyKind& kind_;
};
