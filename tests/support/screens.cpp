#include "support/screens.h"
#include "engine/base/json.h"

Shown::Shown(const char* json) {
    Templates templates;
    templates.read = [&](const std::string&) { return Json::parse(json); };
    root = Scene::Add(templates.Copy("shown"));
    Box::LayOutAll();
}
Box& Shown::operator[](std::string_view name) const {
    Box* found = nullptr;
    root->Each([&](SceneObject& o) {
        if (!found && o.name == name) found = o.box;
    });
    if (!found) throw std::logic_error("there is no part with a Box named " + std::string(name));
    return *found;
}
