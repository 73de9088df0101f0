// Moments for screenshots: a full board, a window with the templates that windows share, and all characters.
#include <fstream>
#include "engine/app/moment.h"
#include "engine/base/json.h"
#include "engine/ui/graphic.h"
#include "pictures/full_board.h"
#include "pictures/templates.h"
#include "support/opened_game.h"

namespace {
const Moment board("board", [] {
    const FullBoard all;
    Moment::Frames(90);
});
const Moment window("window", [] {
    Moment::Show("main");
    ShowWindow("window");
    Moment::Frames(60);
});
const Moment people("people", [] {  // Each character in five moods, three characters per row.
    OpenGame();
    auto* page = ShowWindow("people");
    for (const auto& bust : Json::parse(std::ifstream("art/ui/busts.json"))) {
        if (!bust.contains("moods")) continue;
        for (const std::string names : bust["moods"]) {
            if (names.starts_with("Sleep")) continue;
            auto* one = page->AddChild(names);
            one->Add<Box>();
            auto* picture = one->Add<Image>();
            picture->SetShape(Image::Shape::Fitted);
            picture->SetSprite(std::string(bust["id"]) + "_" + names.substr(0, names.find(' ')));
        }
    }
    Moment::Frames(2);
});
}  // namespace
