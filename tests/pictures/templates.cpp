#include "pictures/templates.h"
#include <fstream>
#include "engine/base/json.h"
#include "engine/draw/drawing.h"
#include "engine/ui/fit_screen.h"

Templates& SceneTemplates() {
    static Templates templates;
    if (!templates.read)
        templates.read = [](const std::string& file) {
            std::ifstream own("tests/pictures/" + file + ".json");
            return own ? Json::parse(own) : Json::parse(std::ifstream("resources/templates/" + file + ".json"));
        };
    return templates;
}

SceneObject* ShowWindow(const std::string& name) {
    constexpr int kFront = 31;
    auto* canvas = Scene::Add("canvas");
    FitScreen::AddTo(*canvas, kFront);
    return canvas->AddChild(SceneTemplates().Copy(name));
}
