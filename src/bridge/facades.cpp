#include "bridge/facades.h"
#include <fmt/format.h>
#include "engine/base/enum_names.h"
#include "engine/base/json.h"
#include "engine/draw/drawing.h"
#include "engine/system/json_text.h"

namespace KVOSDK {
std::string ToJson(const std::vector<std::string>& list) { return JsonText::Write(Json(list)); }
Text ToJson(const std::optional<Details>& details) {
    if (!details) return {};
    Json object = Json::object();
    for (const auto& [name, value] : *details) object[name] = value;
    return JsonText::Write(object);
}

void kvoManager::removePolicyListener(const NotificationHandler& will_show, const NotificationHandler& completed) {
    auto& center = NotificationCenter::Instance();
    const auto remove = [&](const auto& handler, const char* its_name, const std::string& notice) {
        if (center.HasObserver(handler, notice)) center.RemoveObserver(handler, notice);
        else LogBook::Info(fmt::format("No instance of {} in the NotificationHandlerSet for: {}", its_name, notice));
    };
    remove(will_show, "willShowPolicies", "KVO_POLICY_LISTENER_WILLSHOWPOLICIES");
    remove(completed, "onPoliciesCompleted", "KVO_POLICY_LISTENER_ONPOLICIESCOMPLETED");
    Call("removePolicyListener");
}

kvoUtils::kvoRect kvoManager::createCcsButtonBounds(float width_of_screen, Anchor horizontal, Anchor vertical) {
    const auto name = [](Anchor anchor) { return std::string(kEnumNames<Anchor>[anchor]); };
    const auto at =
        Call<std::vector<float>>("createCcsButtonBounds", width_of_screen, name(horizontal), name(vertical));
    if (at.size() != 4) throw NativeError("createCcsButtonBounds must return 4 numbers");
    return {at[0], at[1], at[2], at[3]};
}
void kvoManager::showCcsButtonWithPercent(float x, float y, float w, float h, const std::string& location) {
    for (const float part : {x, y, w, h})
        if (!(part >= 0 && part <= 1)) throw std::invalid_argument("percentages must be between 0-1");
    const auto screen = Drawing::screen;
    showCcsButton({screen.x * x, screen.y * y, screen.x * w, screen.y * h}, location);
}
}  // namespace KVOSDK
