// The scenes that show what the engine can do: a full board, and screens in front of it.
#include "pictures/showcase.h"
#include "engine/app/moment.h"
#include "engine/draw/drawing.h"
#include "engine/ui/fit_screen.h"
#include "pictures/full_board.h"
#include "pictures/templates.h"

SceneObject* ShowScreen(const std::string& name) {
    constexpr int kScreenLayer = 31;
    const FullBoard behind;
    for (Camera* c : Camera::All())
        if (!c->picture) c->size = 10;
    auto* camera = Scene::Add("screen camera")->Add<Camera>();
    camera->size = 540;
    camera->mask = 1U << kScreenLayer;
    camera->depth = 2;
    auto screen = New<SceneObject>("screen");
    screen->Add<Box>();
    screen->Add<FitScreen>()->camera = camera;
    screen->Add<Canvas>();
    SceneObject* shown = screen->AddChild(SceneTemplates().Copy(name));
    Scene::Add(screen)->SetLayer(kScreenLayer);
    Moment::Frames(3);
    return shown;
}

namespace {
const Moment board("board", [] {
    const FullBoard all;
    Moment::Frames(90);
});
const Moment window("window", [] { ShowScreen("window"); });
}  // namespace
