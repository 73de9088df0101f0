#include "trade/market_logic.h"
#include <limits>
#include "core/currency.h"
#include "core/local_notifications.h"
#include "economy/constants_data_manager.h"
#include "economy/shop_catalogue.h"
#include "engine/system/plain_text.h"
#include "trade/market_save.h"

FreeEnergy FreeEnergy::At(std::int64_t now, std::int64_t claimed, const std::vector<int>& openings, int window) {
    constexpr std::int64_t kDay = 86400;
    FreeEnergy found;
    for (int day = 0; day < 3 && found.next < 0; ++day)
        for (const int opening : openings)
            if (const std::int64_t at = opening + day * kDay; at > now && at >= claimed) {
                found.next = static_cast<int>(at - now);
                break;
            }
    for (const std::int64_t from : openings)
        if (const std::int64_t to = from + window; from <= now && now < to && claimed < from)
            found.left = static_cast<int>(to - now);
    return found;
}

void MarketLogicComponent::OnRegisterEntity(ECSEntity&) {
    for (auto* timer : {&ResetMarketTimer, &ResetEnergyTimer, &ClaimEnergyTimer})
        *timer = AddToCollection(New<TimerComponent>());

    ResetMarketTimer->OnComplete.Connect(this, [this] {
        if (const auto market = GameData<MarketDataManager>()) market->UpdateSlots(true);
        StartMarket(DateTimeExtension::GetCurrentTime());
    });
    const auto save = Saved<MarketSaveComponent>();
    const auto start = save ? ReadLong(save->ResetMarketStartTime) : std::nullopt;
    LocalNotificationsService::Register(ResetMarketTimer, NotifyType::MarketRefreshComplete);
    StartMarket(start ? DateTimeExtension::SavedStart(*start) : DateTimeExtension::GetCurrentTime());
    // FreeEnergyClaimTime is in local time. After a change of time zone, it may be up to 26 hours in the future. If it
    // is even later, it was saved while the device had a wrong date, and is corrected here.
    constexpr double kMaxTimeDifference = 26 * 3600;
    const auto here = DateTimeExtension::GetCurrentTime(false);
    if (save && DateTime::OfUnix(save->FreeEnergyClaimTime) > here + TimeSpan::Of(kMaxTimeDifference))
        save->FreeEnergyClaimTime = here.Unix();

    for (const auto& timer : {ResetEnergyTimer, ClaimEnergyTimer}) {
        timer->UseUTC = false;
        timer->OnComplete.Connect(this, &MarketLogicComponent::UpdateEnergyTimers);
    }
    UpdateEnergyTimers();
}
void MarketLogicComponent::StartMarket(DateTime start) {
    const auto constants = GameData<ConstantsDataManager>();
    ResetMarketTimer->Delay = constants ? constants->MarketUpdateDelay : 0;
    if (ResetMarketTimer->Delay <= 0) return;
    ResetMarketTimer->Start(start);
    if (const auto save = Saved<MarketSaveComponent>())
        save->ResetMarketStartTime = std::to_string(ResetMarketTimer->StartTimeLong());
    MarkUnsaved();
}

bool MarketLogicComponent::FirstFreeEnergyClaimed() const {
    const auto save = Saved<MarketSaveComponent>();
    return save && save->FirstEnergyClaimed;
}
void MarketLogicComponent::FreeEnergyClaim() {
    if (const auto save = Saved<MarketSaveComponent>()) {
        save->FirstEnergyClaimed = true;
        save->FreeEnergyClaimTime = DateTimeExtension::GetCurrentTime(false).Unix();
        MarkUnsaved();
    }
    UpdateEnergyTimers();
}
void MarketLogicComponent::UpdateEnergyTimers() {
    constexpr int kNotifyDays = 3;  // Days after today for which notifications are scheduled.
    const auto run = [](TimerComponent& timer, int delay) {
        if (delay <= 0) {
            if (timer.IsStarted) timer.Stop();
            return;
        }
        timer.Delay = delay;
        timer.Start();
    };
    if (!FirstFreeEnergyClaimed()) {
        run(*ResetEnergyTimer, 0);
        return run(*ClaimEnergyTimer, std::numeric_limits<int>::max());
    }
    const auto now = DateTimeExtension::GetCurrentTime(false), midnight = now.Midnight();
    const auto catalogue = GameData<ShopDataManager>();
    const auto packs = catalogue ? catalogue->Products(Currency::Energy) : std::vector<ShopDef>();
    const auto constants = GameData<ConstantsDataManager>();
    const auto claimed = DateTime::OfUnix(Saved<MarketSaveComponent>()->FreeEnergyClaimTime);
    const auto openings = packs.empty() ? std::vector<int>() : packs.front().Delays;
    const int window = constants ? constants->DelayToClaimFreeEnergy : 0;
    const auto free =
        FreeEnergy::At((now - midnight).WholeSeconds(), (claimed - midnight).WholeSeconds(), openings, window);
    for (int day = 0; day <= kNotifyDays; ++day)
        for (const int opening : openings) {
            const int from = day * 86400 + opening;
            LocalNotificationsService::RegisterLater(NotifyType::FreeEnergyRefreshComplete, from);
            LocalNotificationsService::RegisterLater(NotifyType::FreeEnergyTimeout, from + window);
        }
    run(*ResetEnergyTimer, free.left > 0 ? 0 : free.next);
    run(*ClaimEnergyTimer, free.left);
}
