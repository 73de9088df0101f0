#include "economy/currency_save.h"
#include "core/timer.h"
#include "engine/system/plain_text.h"

namespace {
const InRecords<CurrencySaveComponent> registered("CurrencySaveComponent");
}

void CurrencySaveComponent::Describe(Members& m) {
    m("EnergyLastUpdate", EnergyLastUpdate)("EnergyResetPurchase", EnergyResetPurchase);
    m("EventEnergyLastUpdate", EventEnergyLastUpdate)("EventEnergyResetPurchase", EventEnergyResetPurchase);
    m("InfinityEnergy", InfinityEnergy)("WorkerUnlockDelay", WorkerUnlockDelay)("ExtraWorker", ExtraWorker);
    m("IgnoreReturnWorkerAmount", IgnoreReturnWorkerAmount);
}

std::string CurrencySaveComponent::TimerText(const TimerComponent& timer) {
    return timer.IsStarted ? std::to_string(timer.Delay) + "," + std::to_string(timer.StartTimeLong()) : "";
}
void CurrencySaveComponent::InitTimer(std::string_view text, TimerComponent& timer) {
    const auto parts = Split(text, ',', Empty::Drop);
    if (parts.size() < 2) return;
    const auto delay = ReadInt(parts[0]);
    const auto start = ReadLong(parts[1]);
    if (!delay || !start) return;
    timer.Delay = *delay;
    timer.Start(*start);
}
