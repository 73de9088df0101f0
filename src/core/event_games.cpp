#include "core/event_games.h"
#include <algorithm>
#include <cmath>
#include "engine/base/enum_names.h"
#include "engine/system/plain_text.h"

std::optional<EventGameType> EventNamed(std::string_view name) {
    constexpr auto& names = kEnumNames<EventGameType>;
    const auto found = std::ranges::find_if(names, [&](auto known) { return EqualIgnoringCase(known, name); });
    if (name.empty() || found == names.end()) return {};
    return static_cast<EventGameType>(found - names.begin());
}
std::optional<EventGameType> EventNumbered(std::int64_t number) {
    // This array has 32 entries. Those after the last event are empty.
    constexpr auto& names = kEnumNames<EventGameType>;
    if (number < 0 || number >= std::ssize(names) || names[static_cast<std::size_t>(number)].empty()) return {};
    return static_cast<EventGameType>(number);
}
int EventRules::ShortenTime(int seconds, float part) {
    if (part <= 0) return seconds;
    return static_cast<int>(std::nearbyint((1 - part) * static_cast<float>(seconds))) / 5 * 5;
}
