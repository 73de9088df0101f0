#include "pictures/templates.h"
#include <fstream>
#include "engine/base/json.h"

Templates& SceneTemplates() {
    static Templates templates;
    if (!templates.read)
        templates.read = [](const std::string& file) {
            std::ifstream own("tests/pictures/" + file + ".json");
            return own ? Json::parse(own) : Json::parse(std::ifstream("resources/templates/" + file + ".json"));
        };
    return templates;
}
