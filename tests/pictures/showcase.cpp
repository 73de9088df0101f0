// The scenes that show what the engine can do: a full board, a window made of templates, and a page of texts.
#include "engine/app/moment.h"
#include "engine/draw/drawing.h"
#include "engine/ui/fit_screen.h"
#include "pictures/full_board.h"
#include "pictures/templates.h"

namespace {
void ShowScreen(const std::string& name) {
    auto* camera = Scene::Add("camera")->Add<Camera>();
    camera->size = 540;
    camera->clear = Color{0.55F, 0.7F, 0.45F, 1};
    auto screen = New<SceneObject>("screen");
    screen->Add<Box>();
    screen->Add<FitScreen>()->camera = camera;
    screen->Add<Canvas>();
    screen->AddChild(SceneTemplates().Copy(name));
    Scene::Add(screen);
    Moment::Frames(3);
}
const Moment board("board", [] {
    const FullBoard all;
    Moment::Frames(90);
});
const Moment window("window", [] { ShowScreen("window"); });
const Moment text("text", [] { ShowScreen("text"); });
}  // namespace
