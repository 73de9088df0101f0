#include "events/event_schedule.h"
#include <fmt/format.h>
#include <algorithm>
#include "engine/base/json.h"
#include "engine/system/json_text.h"

namespace {
std::int32_t Int(const Json& value) {  // 0 if the value isn't a number.
    return value.is_number()
               ? static_cast<std::int32_t>(std::clamp<std::int64_t>(LooseJson::Long(value), INT32_MIN, INT32_MAX))
               : 0;
}
std::optional<DateTime> Date(const Json& value) {
    return value.is_string() ? DateTime::Parse(value.get<std::string>(), DateTime::Zone::Local) : std::nullopt;
}
}  // namespace

std::string GameEventServerConfig::ToString() const {
    return fmt::format("ID: {}, Type: '{}', From {} to {}", Id, Type, Start.Sortable(), End.Sortable());
}

tl::expected<GameEventServerConfigs, std::string> ParseEventSchedule(const Json& list) {
    if (!list.is_array()) return tl::unexpected(std::string("the schedule of events isn't a list"));
    GameEventServerConfigs all;
    for (auto& entry : list) {
        const auto member = [&](std::string_view name) -> const Json& { return LooseJson::Member(entry, name); };
        const auto start = Date(member("start")), end = Date(member("end"));
        if (!start || !end)
            return tl::unexpected(fmt::format("event {} of the schedule has no valid start or end", all.size()));
        all.push_back({Int(member("id")), Int(member("intro_duration")), LooseJson::Text(member("type")), *start, *end,
                       LooseJson::Text(member("ab_group"))});
    }
    return all;
}
