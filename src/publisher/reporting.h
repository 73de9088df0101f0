// The publisher's reporting service on the device. It receives events of the game, and placements: moments at which the
// service may show its own content, such as a request to rate the game.
#pragma once
#include "bridge/facades.h"

namespace KVOSDK {
struct kvoGameReporting : Facade<kvoGameReporting> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.kvoGameReportingTolmWrapper";
    static bool logCustomEventSerialized(const std::string& name, std::int64_t value, std::int64_t level,
                                         const Text& details1, const Text& details2, const Text& details3,
                                         const Text& additional_details) {
        return Call<bool>("logCustomEvent", name, value, level, details1, details2, details3, additional_details);
    }
    static bool logCustomEvent(const std::string& name, std::int64_t value, std::int64_t level, const Text& details1,
                               const Text& details2, const Text& details3, const std::optional<Details>& more) {
        return logCustomEventSerialized(name, value, level, details1, details2, details3, ToJson(more));
    }
    static void logCustomPlacement(const std::string& placement) { Call("logCustomPlacement", placement); }
    static void preloadCustomPlacement(const std::string& placement) { Call("preloadCustomPlacement", placement); }
    static void logRewardedVideoSeenWithProviderVideoLocation(const std::string& provider, const std::string& place) {
        Call("logRewardedVideoSeenWithProvider", provider, place);
    }
    static void logRewardedVideoSeenWithProvider(const std::string& provider) {
        Call("logRewardedVideoSeenWithProvider", provider);
    }
    static void logMobileAppTrackingCustomEvent(const std::string& name) {
        Call("logMobileAppTrackingCustomEvent", name);
    }
    static void setPlayerSpend(float spend) { Call("setPlayerSpend", spend); }
    static void setLastLevelPlayed(const std::string& level) { Call("setLastLevelPlayed", level); }
    static void setCustomData(const std::vector<std::int64_t>& keys, const std::vector<std::string>& values) {
        Call("setCustomData", keys, values);
    }

    // Standard events, for games of all kinds.
    static void logMainMenuShown() { Call("logMainMenuShown"); }
    static void logRateMenuCanceled() { Call("logRateMenuCanceled"); }
    static void logOptionsShown() { Call("logOptionsShown"); }
    static void logPurchaseMainMenuShown() { Call("logPurchaseMainMenuShown"); }
    static void logPurchaseMainMenuClosed() { Call("logPurchaseMainMenuClosed"); }
    static void logPurchasePayWallShown(const std::string& id) { Call("logPurchasePayWallShown", id); }
    static void logPurchasePayWallClosed(const std::string& id) { Call("logPurchasePayWallClosed", id); }
    static void logIAPbuttontapped(int button) { Call("logIAPbuttontapped", button); }
    static void logLevelStart(const std::string& id) { Call("logLevelStart", id); }
    static void logLevelFinished(const std::string& id) { Call("logLevelFinished", id); }
    static void logMiniGameStart(const std::string& id) { Call("logMiniGameStart", id); }
    static void logMiniGameSkipped(const std::string& id) { Call("logMiniGameSkipped", id); }
    static void logMiniGameFinished(const std::string& id) { Call("logMiniGameFinished", id); }
    static void logAchievementEarned(const std::string& id) { Call("logAchievementEarned", id); }
    static void logGameHintRequested() { Call("logGameHintRequested"); }
    static void logGameCompleted() { Call("logGameCompleted"); }
};
}  // namespace KVOSDK

struct GorrinEvents {
    static void Send(const std::string& placement);  // Ignores errors.
};

// On the desktop, reports are dropped, or written to a file after a call of WriteTo(): one line of JSON for each.
struct ReportsFile {
    static void WriteTo(std::string path);
};
