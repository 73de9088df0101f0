#include "economy/constants_data_manager.h"
#include "core/data_mapper.h"
#include "engine/system/plain_text.h"

namespace {
struct ConstantsDef {
    std::string Key, Value;
    void Describe(Members& m) { m("Key", Key)("Value", Value); }
};
using Manager = ConstantsDataManager;
struct {
    std::string_view key;
    int Manager::*member;
} const kWhole[] = {
    {"FogFocusDelay", &Manager::FogFocusDelay},
    {"StartDelayFireflyAD", &Manager::StartDelayFireflyAD},
    {"FreeTimeLimit", &Manager::FreeTimeLimit},
    {"EmptySearchPercent", &Manager::EmptySearchPercent},
};
struct {
    std::string_view key;
    float Manager::*member;
} const kBroken[] = {
    {"HourBasePrice", &Manager::HourBasePrice},
    {"DayBasePrice", &Manager::DayBasePrice},
};
}  // namespace

void ConstantsDataManager::Reload() {
    const auto constants = HybridConfigDataMapper("configs/constants.data").LoadData<std::vector<ConstantsDef>>();
    if (!constants) return LogBook::Error(constants.error());
    for (auto& [key, value] : *constants) {
        for (auto& known : kWhole)
            if (known.key == key) this->*known.member = ReadInt(value).value_or(0);
        for (auto& known : kBroken)
            if (known.key == key) this->*known.member = ReadFloat(value).value_or(0);
    }
}
