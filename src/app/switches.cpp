#include "app/switches.h"
#include <algorithm>

namespace {
// False for typing errors such as `--for --dev` and `--for soon`. The script ./play makes the same check.
bool IsValue(std::string_view what, std::string_view given) {
    if (given.empty() || given.starts_with("--")) return false;
    return what != "SECONDS" || given.find_first_not_of("0123456789.") == std::string_view::npos;
}
}  // namespace

tl::expected<Switches, std::string> Switches::Read(const std::vector<std::string>& arguments) {
    Switches read;
    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
        const auto known = std::ranges::find(kSwitches, *argument, &Switch::Name);
        if (known != std::end(kSwitches)) {
            if (!known->Value.empty() && (++argument == arguments.end() || !IsValue(known->Value, *argument)))
                return tl::unexpected(std::string(known->Name) + " needs " + std::string(known->Value));
            read.values_[std::string(known->Name)] = known->Value.empty() ? "" : *argument;
        } else if (!argument->starts_with("-") && argument->find("://") != std::string::npos) {
            read.links_.push_back(*argument);
        } else {
            return tl::unexpected("unknown: " + *argument);
        }
    }
    return read;
}

std::optional<std::string> Switches::Value(std::string_view name) const {
    const auto found = values_.find(name);
    return found == values_.end() ? std::nullopt : std::optional(found->second);
}

namespace {
auto& AddOns() {
    static std::vector<std::pair<std::string_view, void (*)()>> all;
    return all;
}
}  // namespace
AddOn::AddOn(std::string_view its_switch, void (*begin)()) { AddOns().emplace_back(its_switch, begin); }
void AddOn::Begin(const Switches& given) {
    for (const auto& [its_switch, begin] : AddOns())
        if (given.Has(its_switch)) begin();
}
