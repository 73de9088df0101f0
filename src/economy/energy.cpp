#include "economy/energy.h"
#include <algorithm>
#include <cmath>
#include "core/currency.h"
#include "core/event_games.h"
#include "core/local_notifications.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_save.h"

struct EnergyKind {
    std::string_view name, limit, step;
    int ConstantsDataManager::* refill;
    int ConstantsDataManager::* price_reset;
    std::int64_t CurrencySaveComponent::* last_update;
    std::int64_t CurrencySaveComponent::* last_reset;
    // The index in Products() of the pack that IncrementPrice() compares with. This is the full pack or, if the player
    // can't afford it, the smaller pack that is offered before it.
    int full_pack;
};
namespace {
using Constants = ConstantsDataManager;
using Save = CurrencySaveComponent;
const EnergyKind kMain{Currency::Energy,
                       Currency::EnergyLimit,
                       Currency::EnergyStep,
                       &Constants::EnergyRefillDelay,
                       &Constants::EnergyPriceResetDelay,
                       &Save::EnergyLastUpdate,
                       &Save::EnergyResetPurchase,
                       1};
const EnergyKind kOfEvents{Currency::EventEnergy,
                           Currency::EventEnergyLimit,
                           Currency::EventEnergyStep,
                           &Constants::EventEnergyRefillDelay,
                           &Constants::EventEnergyPriceResetDelay,
                           &Save::EventEnergyLastUpdate,
                           &Save::EventEnergyResetPurchase,
                           0};

int Constant(int Constants::* which) {
    const auto constants = GameData<Constants>();
    return constants ? (*constants).*which : 0;
}
void SaveTime(std::int64_t Save::* which, DateTime time) {
    if (const auto save = Saved<Save>()) (*save).*which = DateTimeExtension::ConvertToUnixTime(time);
    MarkUnsaved();
}
}  // namespace

int EnergyComponent::BalanceByNow(std::string_view energy) {
    const auto& kind = energy == kMain.name ? kMain : kOfEvents;
    const int balance = CurrencyHelper::Balance(kind.name), limit = CurrencyHelper::Balance(kind.limit);
    const int delay = Constant(kind.refill);
    const auto save = Saved<Save>();
    if (!save || delay <= 0 || balance >= limit) return balance;
    const auto since = DateTimeExtension::CountOfStepsPassedWhenAppWasInBackground((*save).*kind.last_update, delay);
    return balance + std::clamp(since.count, 0, limit - balance);
}
bool EnergyComponent::IsFullByNow(std::string_view energy) {
    return BalanceByNow(energy) >= CurrencyHelper::Balance(energy == kMain.name ? kMain.limit : kOfEvents.limit);
}
void EnergyComponent::AddDueRefill(const CurrencyPair& reward) {
    for (const auto* kind : {&kMain, &kOfEvents}) {
        if (reward.Currency != kind->name) continue;
        const int by_now = BalanceByNow(kind->name), refilled = by_now - CurrencyHelper::Balance(kind->name);
        if (refilled > 0 && reward.Amount > CurrencyHelper::Balance(kind->limit) - by_now)
            PurseService::Current()->MakeDeal({reward.Currency, refilled});
    }
}

std::shared_ptr<EnergyComponent> EnergyComponent::Main() { return New<EnergyComponent>(kMain); }
std::shared_ptr<EnergyComponent> EnergyComponent::OfEvents() { return New<EnergyComponent>(kOfEvents); }
std::string_view EnergyComponent::Name() const { return kind_.name; }
std::string_view EnergyComponent::LimitName() const { return kind_.limit; }

Handle<TimerComponent> EnergyComponent::NewTimer() { return AddToCollection(New<TimerComponent>()); }

void EnergyComponent::OnRegisterEntity(ECSEntity&) {
    Timer = NewTimer();
    Timer->OnComplete.Connect(this, &EnergyComponent::OnRefillTimer);
    LocalNotificationsService::Register(
        Timer, &kind_ == &kMain ? NotifyType::EnergyRefreshComplete : NotifyType::EventEnergyRefreshComplete);
    Cooldown = NewTimer();
    Cooldown->UseUTC = false;
    Cooldown->OnComplete.Connect(this, &EnergyComponent::ResetPrice);
    if (&kind_ == &kMain) {
        Infinity = NewTimer();
        Infinity->OnStart.Connect(this, &EnergyComponent::SaveInfinity);
        Infinity->OnComplete.Connect(this, &EnergyComponent::SaveInfinity);
    }
    if (const auto save = Saved<Save>()) CatchUp(*save);
    if (const auto purse = PurseService::Current()) purse->OnShownChanged.Connect(this, &EnergyComponent::OnBalance);
}

void EnergyComponent::CatchUp(CurrencySaveComponent& save) {
    const std::int64_t reset = save.*kind_.last_reset;
    StartCooldown(reset > 0 ? DateTimeExtension::SavedStart(reset, false)
                            : DateTimeExtension::GetCurrentTime(false).Midnight());
    if (Infinity) Save::InitTimer(std::string(save.InfinityEnergy), *Infinity);
    if (!CheckIsNeed() || RefillDelay() <= 0) return;
    const auto [points, since] =
        DateTimeExtension::CountOfStepsPassedWhenAppWasInBackground(save.*kind_.last_update, RefillDelay());
    Add(points);
    if (CheckIsNeed()) StartRefillTimer(std::min(since, DateTimeExtension::GetCurrentTime()));
}

bool EnergyComponent::CheckIsNeed() const { return Balance() < Limit(); }
void EnergyComponent::Add(int amount) {
    amount = std::min(amount, Limit() - Balance());
    // Don't use Grant(): its AddDueRefill() could add the same points twice.
    if (amount > 0) PurseService::Current()->MakeDeal({std::string(Name()), amount});
}

int EnergyComponent::RefillDelay() const {
    const int delay = Constant(kind_.refill);
    const float sooner = &kind_ == &kMain ? EventGamesService::Rules().EnergyTimeCut : 0;
    if (sooner <= 0) return delay;
    const auto shorter = static_cast<int>(std::nearbyint((1 - sooner) * static_cast<float>(delay)));
    return (shorter + 4) / 5 * 5;
}
void EnergyComponent::StartRefillTimer(DateTime start) {
    Timer->Delay = RefillDelay();
    if (Timer->Delay <= 0) return;
    Timer->Start(start);
    SaveTime(kind_.last_update, start);
}
void EnergyComponent::OnBalance(std::string_view currency) {
    // `Timer` is null if a reward arrives while the board is being destroyed.
    if (!Timer || (currency != Name() && currency != LimitName())) return;
    if (!CheckIsNeed()) {
        if (Timer->IsStarted) Timer->Stop();
    } else if (!Timer->IsStarted) StartRefillTimer(DateTimeExtension::GetCurrentTime());
}

// Adds the point that the timer has counted down to. If the game was closed meanwhile, also adds the points that have
// become due since then. The delay per point may have changed: only the later points use the current delay.
void EnergyComponent::OnRefillTimer() {
    const int delay = RefillDelay();
    if (delay <= 0) return;
    const auto [more, since] = DateTimeExtension::CountOfStepsPassedWhenAppWasInBackground(Timer->CompleteTime, delay);
    StartRefillTimer(since);
    Add(1 + more);
}

void EnergyComponent::SaveInfinity() const {
    if (const auto save = Saved<Save>()) save->InfinityEnergy = Save::TimerText(*Infinity);
    MarkUnsaved();
}
void EnergyComponent::BeginInfinity(int seconds, const std::string& picture, Vec2 screen) {
    Infinity->Delay = seconds;
    Infinity->Init();
    SaveInfinity();
    Refill();
    // If the player has changed islands by then, `Infinity` is null, and the next board starts the saved timer.
    FlightsService::FlyPicture(picture, screen, Name(), {this, [this] {
                                                             if (Infinity) Infinity->Start();
                                                         }});
}

int EnergyComponent::PurchaseStep() const {
    const int bought = CurrencyHelper::Balance(kind_.step);
    return bought >= 0 && bought <= 2 ? 1 : bought == 3 || bought == 4 ? 2 : 3;
}
void EnergyComponent::IncrementPrice(const ShopDef& bought) {
    const auto products = Products();
    const auto full = static_cast<std::size_t>(kind_.full_pack);
    if (full >= products.size()) return;
    const int percent = Constant(&Constants::EnergyPriceAddPercent);
    if (std::int64_t{bought.Price.Amount} * 100 >= std::int64_t{products[full].Price.Amount} * percent)
        CurrencyHelper::Grant({{kind_.step, 1}});
}
std::vector<ShopDef> EnergyComponent::Products() const {
    const auto catalogue = GameData<ShopDataManager>();
    auto products = catalogue ? catalogue->Products(Name()) : std::vector<ShopDef>();
    const auto single = std::ranges::find_if(
        products, [](const ShopDef& def) { return !def.Products.empty() && def.Products[0].Amount == 1; });
    if (single == products.end() || std::next(single) == products.end() || single->Price.Amount <= 0) return products;
    const int coins = CurrencyHelper::Balance(Currency::Coins), step = PurchaseStep();
    const int count = coins / (single->Price.Amount * step);
    if (count == 0 || coins >= std::next(single)->Price.Amount * step) products.erase(single);
    else {
        single->Products[0].Amount = count;
        single->Price.Amount *= count;
        single->IsPermanent = false;  // Can be bought only once: it costs all coins.
    }
    return products;
}
void EnergyComponent::ResetPrice() {
    CurrencyHelper::Spend({kind_.step, CurrencyHelper::Balance(kind_.step)});
    StartCooldown(DateTimeExtension::GetCurrentTime(false));
}
void EnergyComponent::StartCooldown(DateTime start) {
    Cooldown->Delay = Constant(kind_.price_reset);
    if (Cooldown->Delay <= 0) return;
    Cooldown->Start(start);
    SaveTime(kind_.last_reset, start);
}
