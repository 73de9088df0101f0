#include <fstream>
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/system/json_text.h"
#include "engine/system/native_stand_in.h"
#include "publisher/reporting.h"

using KVOSDK::kvoGameReporting;

namespace {
std::string& Path() {
    static std::string path;
    return path;
}
void Write(const Json& line) {
    if (Path().empty()) return;
    std::ofstream file(Path(), std::ios::app);
    if (!(file << JsonText::Write(line) << '\n' << std::flush)) LogBook::Warning("Can't write reports to " + Path());
}
std::string TextOf(const NativeValues& call, std::size_t i) {
    const auto* text = std::get_if<std::string>(&call.at(i));
    return text ? *text : "";
}

const NativeStandIn::Part kReports([](NativeStandIn& side) {
    side.On(kvoGameReporting::kClass, "logCustomEvent", [](const NativeValues& call) {
        Write({{"event", TextOf(call, 3)},
               {"name", TextOf(call, 0)},
               {"details", JsonText::Parse(TextOf(call, 6)).value_or(nullptr)}});
        return true;
    });
    side.On(kvoGameReporting::kClass, "logCustomPlacement", [](const NativeValues& call) {
        Write({{"placement", TextOf(call, 0)}});
        return NativeValue();
    });
    side.On(kvoGameReporting::kClass, "logRewardedVideoSeenWithProvider", [](const NativeValues& call) {
        Write({{"video", TextOf(call, 1)}});
        return NativeValue();
    });
});
}  // namespace

void ReportsFile::WriteTo(std::string path) { Path() = std::move(path); }
