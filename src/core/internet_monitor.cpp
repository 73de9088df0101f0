#include "core/internet_monitor.h"
#include "engine/scene/tween.h"

InternetMonitor::InternetMonitor(std::function<bool()> check) : check_(std::move(check)) {
    Tween(this).Call([this] { Check(); }).Wait(1).Loop();
}
void InternetMonitor::Check() {
    const auto now = check_() ? InternetConnectionState::Available : InternetConnectionState::NotAvailable;
    const auto before = std::exchange(state_, now);
    if (before != now && before != InternetConnectionState::Unknown) OnStateChange(now);
}
