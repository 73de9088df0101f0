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

SceneObject* ShowWindow(const std::string& name, int layer) {
    auto* camera = Scene::Add("camera")->Add<Camera>();
    camera->mask = 1U << layer;
    camera->depth = layer;
    camera->size = 10;
    auto canvas = New<SceneObject>("canvas");
    canvas->SetLayer(layer);
    canvas->Add<Box>();
    canvas->Add<Canvas>();
    canvas->Add<FitScreen>()->camera = camera;
    return Scene::Add(canvas)->AddChild(SceneTemplates().Copy(name));
}
