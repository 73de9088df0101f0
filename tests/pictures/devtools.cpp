// Moments for screenshots: the developer tools in the running game.
#include <SDL.h>
#include "app/switches.h"
#include "core/addresses.h"
#include "devtools/ground_tuner.h"
#include "devtools/tools.h"
#include "economy/currency_helper.h"
#include "engine/app/moment.h"
#include "engine/ui/text_field.h"
#include "pictures/server.h"
#include "profile/ab_tests.h"
#include "profile/profile_slots.h"
#include "ui/list.h"
#include "ui/ui_manager.h"

namespace {
void PressF1() {
    SDL_Event key{};
    key.type = SDL_KEYDOWN;
    key.key.keysym.sym = SDLK_F1;
    SDL_PushEvent(&key);
}
void OpenPanel() {
    Moment::Show("main");
    AddOn::Begin(*Switches::Read({"--dev"}));
    Moment::Frames(2);
    PressF1();
    Moment::Frames(40);
}
const Moment panel("dev-panel", OpenPanel);
const Moment found("dev-found", [] {
    OpenPanel();
    auto& typed = *dynamic_cast<TextField*>(Touch::Focus());
    typed.SetText("house");
    typed.OnChange("house");
    Moment::Frames(2);
});
void ShowLabels(const std::string& what) {
    OpenPanel();
    for (const auto& one : ToolSwitches())
        if (one.Name == what) one.Set(true);
    PressF1();
    Moment::Frames(10);
}
const Moment names("dev-names", [] { ShowLabels("Names"); });
const Moment cells("dev-cells", [] { ShowLabels("Cells"); });
const Moment ground("dev-ground", [] {
    ShowLabels("Connectors");
    CellsMeshDebuger::Here()->look.tile_scale = 0.8F;
    Moment::Frames(3);
});

SceneObject& Open(const char* tool) {
    Moment::Show("main");
    for (const auto& one : Tools())
        if (one.Name == tool) one.Use();
    Moment::Frames(90);
    return *UIService::Current()->GetTopWindow()->Owner();
}
struct Sheet {
    Sheet(const char* name, const char* tool) : moment(name, [tool] { Open(tool); }) {}
    Moment moment;
};
const Sheet sheets[]{{"dev-quests", "Quests"},
                     {"tool-currencies", "Currencies"},
                     {"tool-cell", "Find a cell"},
                     {"tool-system", "System"},
                     {"tool-bundles", "Bundles"}};
const Moment pieces("dev-pieces", [] {
    auto& typed = *Open("Pieces").Find("#Input")->Get<TextField>();
    typed.SetText("a*");
    typed.OnChange("a*");
    Moment::Frames(30);
});
const Moment tests("tool-tests", [] {
    Moment::Show("main");
    // Without a server address, no A/B test runs.
    Addresses::UseServer("https://candlewren.example");
    GameData<AbTestDataManager>()->Reload();
    UIService::Current()->ShowWindow("AbTestCheatSheetWindow");
    Moment::Frames(90);
});
const Moment social("tool-social", [] {
    Server().Write("accounts/Otto.json", R"({"picture": "face_PussInBoots"})");
    SignInAtServer();
    UIService::Current()->ShowWindow("SocialTestWindow");
    Moment::Frames(90);
    auto& rows = *UIService::Current()->GetTopWindow()->Owner()->Find("#Content");
    rows.Children().at(2)->Find("choices")->Children().at(1)->Get<Button>()->OnClick(0);
    FramesUntil([frames = 0]() mutable { return ++frames > 600; });
});
const Moment categories("tool-filter", [] {
    Open("Categories").Find("#Content")->Get<List>()->Select(0);
    Moment::Frames(2);
});
const Moment profiles("dev-profile", [] {
    auto& window = Open("Profiles");
    for (int i = 0; i < 3; ++i) {
        window.Find("#BtnNewSlot")->Get<Button>()->OnClick(0);
        CurrencyHelper::Grant({{"Coins", 250}});
    }
    (void)ProfileSlots::GetDataMapper(ProfileSlots::DeveloperSlot(2))->Save("no profile");
    std::filesystem::remove(ProfileSlots::GetDataMapper(ProfileSlots::DeveloperSlot(2))->BackupPath());
    UIService::Current()->ShowWindow("ProfileCheatSheetWindow");
    Moment::Frames(60);
});
}  // namespace
