// Every window and every part of one names classes, parts and handlers that there are.
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include "engine/base/json.h"
#include "engine/scene/fields.h"

TEST(TemplatesOfWindows, AllLoad) {
    Templates templates;
    templates.read = [](const std::string& name) {
        return Json::parse(std::ifstream("resources/templates/" + name + ".json"));
    };
    for (const char* folder : {"ui", "windows"})
        for (const auto& file : std::filesystem::directory_iterator(std::string("resources/templates/") + folder))
            EXPECT_TRUE(templates.Get(std::string(folder) + "/" + file.path().stem().string())) << file.path();
}
