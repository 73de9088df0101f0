// Moment for a screenshot: the same piece in every material of resources/materials.json, to tune the materials' values.
#include "engine/app/moment.h"
#include "engine/base/json.h"
#include "engine/draw/renderers.h"
#include "engine/system/resources.h"
#include "engine/ui/label.h"
#include "pictures/templates.h"

namespace {
const Moment materials("materials", [] {
    auto* camera = Scene::Add("camera")->Add<Camera>();
    camera->size = 8;
    camera->clear = Color::From("#A3D056");
    const Json all = Json::parse(*Resources::Read("materials.json"));
    int i = 0;
    for (const auto& [name, look] : all.items()) {
        const Vec3 at{static_cast<float>(i % 5) * 5.4F - 10.8F, 5.5F - static_cast<float>(i / 5) * 3.7F, 0};
        ++i;
        auto* piece = Scene::Add(name)->Add<SpriteRenderer>();
        piece->Owner()->SetPosition(at);
        piece->SetSprite("C6");
        piece->SetMaterial(Material::Named(name));
        auto* text = Scene::Add(SceneTemplates().Copy("board_text"));
        text->SetPosition(at - Vec3{0, 1.6F});
        text->Get<Box>()->SetSize({290, 60});
        text->Get<Label>()->SetSize(20);
        text->Get<Label>()->SetText(name);
    }
    Moment::Frames(20);
});
}  // namespace
