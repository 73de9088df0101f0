// Lists texts on the screen that are hard to read on a phone: letters that are too small, and texts that are larger
// than their box, so that they may be hidden or cut off.
//
// The screen is 1080 units high. On a 6.5-inch phone, letters below 28 units are smaller than 1.8 mm.
#pragma once
#include <fmt/format.h>
#include "engine/base/utf8.h"
#include "engine/ui/fit_screen.h"
#include "engine/ui/label.h"

inline std::vector<std::string> HardToRead(SceneObject& shown) {
    constexpr float kSmall = 27.9F, kOver = 3;
    std::vector<std::string> all;
    // Windows for developers, who play on a computer, don't count.
    const auto is_for_developers = [](const std::string& path) {
        return std::ranges::any_of(
            std::array{"CheatSheet", "Debug", "DevParams", "SocialTest", "dev_tools", "tool_sheet"},
            [&](auto* part) { return path.find(part) != path.npos; });
    };
    for (auto* label : shown.AllBelow<Label>()) {
        const auto* screen = label->Owner()->GetAbove<FitScreen>();
        if (!screen || !label->Owner()->IsActive() || label->Text().empty()) continue;
        const float scale = label->Owner()->World().Scale().y / screen->Owner()->World().Scale().y;
        if (scale <= 0) continue;
        const auto& text = label->Placed();
        float least = 1000;
        for (const auto& letter : text.glyphs)
            if (!letter.icon) least = std::min(least, letter.size * scale);
        const Vec2 box = label->Owner()->box->Inside().Size(), taken = text.Bounds().Size();
        // The empty space above and below the letters may exceed the box. A line is about 1.4 times as high as its
        // letters.
        const bool over = taken.x > box.x + kOver || (text.Lines().size() > 1 && taken.y > box.y + label->Size() / 2);
        if (least >= kSmall && !over) continue;
        std::string path = label->Owner()->name;
        for (auto* o = label->Owner()->Parent(); o && !o->Get<FitScreen>(); o = o->Parent())
            path = o->name + "/" + path;
        if (is_for_developers(path)) continue;
        all.push_back(fmt::format("{}: \"{}\" has letters {} high{}", path, label->Text(), least,
                                  over ? fmt::format(", and takes {:.0f} x {:.0f} in a box of {:.0f} x {:.0f}", taken.x,
                                                     taken.y, box.x, box.y)
                                       : ""));
    }
    return all;
}
