// Texts on the screen that a player with a phone can't read: letters smaller than 28 of the 1080 units that a screen is
// high are below 1.8 mm on one of 6.5 inches; and words that stand beyond their box are under a frame, or cut.
#pragma once
#include <fmt/format.h>
#include "engine/base/utf8.h"
#include "engine/ui/fit_screen.h"
#include "engine/ui/label.h"

inline std::vector<std::string> HardToRead(SceneObject& shown) {
    constexpr float kSmall = 27.9F, kOver = 3;
    std::vector<std::string> all;
    const auto for_makers = [](const std::string& path) {  // they sit at a desk
        return std::ranges::any_of(
            std::array{"CheatSheet", "Debug", "DevParams", "SocialTest", "dev_tools", "tool_sheet"},
            [&](auto* part) { return path.find(part) != path.npos; });
    };
    for (auto* label : shown.AllBelow<Label>()) {
        const auto* screen = label->Where()->GetAbove<FitScreen>();
        if (!screen || !label->Where()->IsActive() || label->Text().empty()) continue;
        const float scale = label->Where()->World().Scale().y / screen->Where()->World().Scale().y;
        if (scale <= 0) continue;
        const auto& text = label->Placed();
        float least = 1000;
        for (const auto& letter : text.glyphs)
            if (!letter.icon) least = std::min(least, letter.size * scale);
        const Vec2 box = label->Where()->box->Inside().Size(), taken = text.Bounds().Size();
        // The space above and below letters may stand out; a line is about 1.4 of them high.
        const bool over = taken.x > box.x + kOver || (text.Lines().size() > 1 && taken.y > box.y + label->Size() / 2);
        if (least >= kSmall && !over) continue;
        std::string path = label->Where()->name;
        for (auto* o = label->Where()->Parent(); o && !o->Get<FitScreen>(); o = o->Parent())
            path = o->name + "/" + path;
        if (for_makers(path)) continue;
        all.push_back(fmt::format(
            "{}: \"{}\" is {} high{}", path, label->Text(), least,
            over ? fmt::format(", {:.0f} x {:.0f} in {:.0f} x {:.0f}", taken.x, taken.y, box.x, box.y) : ""));
    }
    return all;
}
