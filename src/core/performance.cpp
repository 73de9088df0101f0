#include "core/performance.h"
#include "core/measurements.h"
#include "core/outbox.h"
#include "core/settings.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/native.h"

const bool PerformanceAnalyzer::kIsBuiltIn = MEASUREMENTS;

namespace {
struct PerformanceSettings : QvEditorSettings<PerformanceSettings> {
    static constexpr std::string_view kName = "performance.settings";
    std::string Url;  // Such as "https://.../v1/record". Empty: nothing is sent.
    void Describe(Members& m) { m("url", Url); }
};
}  // namespace

void PerformanceAnalyzer::Report(std::string_view key, double value, std::string_view group, Send when) {
    if (!kIsBuiltIn || PerformanceSettings::Instance().Url.empty()) return;
    if (!PerformanceService::Current())
        PerformanceService::SetManager(New<PerformanceAnalyzer>(PerformanceSettings::Instance().Url));
    PerformanceService::Current()->Add(key, value, group, when);
}

PerformanceAnalyzer::PerformanceAnalyzer(std::string url)
    : outbox_(New<Outbox>(HttpRequest{
          .url = std::move(url), .method = "POST", .headers = {{"Content-Type", "application/json"}}, .timeout = 10})) {
}
PerformanceAnalyzer::~PerformanceAnalyzer() = default;

std::string PerformanceAnalyzer::ValidateKey(std::string_view key) {
    constexpr std::string_view kStep = "InitComponent";
    std::string plain(key);
    std::erase(plain, ' ');
    for (auto at = plain.find(kStep); at != plain.npos; at = plain.find(kStep)) plain.erase(at, kStep.size());
    return plain;
}

void PerformanceAnalyzer::AddOnce(std::string_view key, double value, std::string_view group) {
    if (!sent_.contains(ValidateKey(group))) Add(key, value, group);
}
void PerformanceAnalyzer::Add(std::string_view key, double value, std::string_view group, Send when) {
    const std::string name = ValidateKey(key), of = ValidateKey(group);
    const auto device = Native::Side().Facts();
    auto& record = groups_[of];
    if (record.empty())
        record = {{"deviceModel", device.model},
                  {"operatingSystem", device.system},
                  {"clientVersion", QvVersion::Get().CurrentVersion()},
                  {"group", of}};
    record[name] = value;
    if (when == Send::WithTheNext) {
        stacked_.insert(name);
        return;
    }
    if (frames) {
        // The records have four values for memory. In this game, all four are the memory use of the process.
        for (const char* memory : {"memory", "allocatedRam", "reservedRam", "monoMemory"})
            record[memory] = device.used_mb;
        record["totalMemory"] = device.memory_mb;
        record["averageFPS"] = frames->Average;
        record["minFPS"] = frames->Min;
        record["maxFPS"] = frames->Max;
    }
    std::string text = JsonText::Write(record);
    stacked_.insert(name);
    for (const auto& value_of : std::exchange(stacked_, {})) record.erase(value_of);
    sent_.insert(of);
    outbox_->Post(std::move(text));
}
