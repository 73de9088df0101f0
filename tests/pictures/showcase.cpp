// The scenes that show what the engine can do: a window made of templates, and a page of texts.
#include <fstream>
#include "engine/app/application.h"
#include "engine/app/moment.h"
#include "engine/base/json.h"
#include "engine/draw/drawing.h"
#include "engine/ui/fit_screen.h"

namespace {
void ShowScreen(const std::string& name) {
    static Templates templates;
    templates.read = [](const std::string& file) {
        std::ifstream own("tests/pictures/" + file + ".json");
        return own ? Json::parse(own) : Json::parse(std::ifstream("resources/templates/" + file + ".json"));
    };
    auto* camera = Scene::Add("camera")->Add<Camera>();
    camera->size = 540;
    camera->clear = Color{0.55F, 0.7F, 0.45F, 1};
    auto screen = New<SceneObject>("screen");
    screen->Add<Box>();
    screen->Add<FitScreen>()->camera = camera;
    screen->Add<Canvas>();
    screen->AddChild(templates.Copy(name));
    Scene::Add(screen);
    Moment::Frames(3);
}
const Moment window("window", [] { ShowScreen("window"); });
const Moment text("text", [] { ShowScreen("text"); });
}  // namespace
