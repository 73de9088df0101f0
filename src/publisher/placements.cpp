// Placements: moments at which the publisher's service may show its own content to the player. Here, these are the
// moments when certain windows open or close.
#include <algorithm>
#include "engine/scene/tween.h"
#include "publisher/analytics.h"
#include "publisher/reporting.h"
#include "ui/ui_manager.h"

namespace {
constexpr struct Placement {
    std::string_view window;
    const char *open, *closed;
} kPlacements[]{
    {"CodexWindow", "collection_open", "collection_closed"},
    {"DailyQuestWindow", "daily_objectives_open", "daily_objectives_closed"},
    {"EnergyShopWindow", "energy_open", "energy_closed"},
    {"HardShopWindow", "shop_enter", "shop_close"},
    {"MarketWindow", "market_open", "market_closed"},
    {"OrdersWindow", "orders_open", "orders_closed"},
    {"SettingsWindow", "settings_open", "settings_closed"},
};
const Placement* Of(std::string_view window) {
    const auto* found = std::ranges::find(kPlacements, window, &Placement::window);
    return found == std::end(kPlacements) ? nullptr : found;
}
}  // namespace

void GorrinEvents::Send(const std::string& placement) {
    try {
        KVOSDK::kvoGameReporting::logCustomPlacement(placement);
    } catch (const NativeError&) {}
}

TarnwickAnalyticsManager::TarnwickAnalyticsManager() {
    const auto ui = UIService::Current();
    if (!ui) return;
    ui->OnShowWindowEvent.Connect(this, [this](const std::string& name) {
        const auto window = UIService::Current()->GetShowed(name);
        if (!Of(name) || !window) return;
        // Wait until the window is fully open.
        Tween(this).RealTime().Wait(window->show_seconds).Call([window, name] {
            if (window && window->GetState() != Window::State::Hidden) GorrinEvents::Send(Of(name)->open);
        });
    });
    ui->OnCloseWindowEvent.Connect(this, [](const std::string& name) {
        if (const auto* placement = Of(name)) GorrinEvents::Send(placement->closed);
    });
}
