// What the publisher's reports are told: what happened in the game, and moments at which the publisher may show the
// player something, as a question for her rating.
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
    static void logCustomPlacement(const std::string& placement) { Call("logCustomPlacement", placement); }
    static void logRewardedVideoSeenWithProviderVideoLocation(const std::string& provider, const std::string& place) {
        Call("logRewardedVideoSeenWithProvider", provider, place);
    }
};
}  // namespace KVOSDK

struct GorrinEvents {
    static void Send(const std::string& placement);  // never fails
};

// On the desktop nobody collects reports: they end here, or as lines of JSON in a file that was asked for.
struct ReportsFile {
    static void WriteTo(std::string path);
};
