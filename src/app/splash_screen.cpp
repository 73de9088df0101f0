#include "app/splash_screen.h"
#include "core/content.h"
#include "engine/draw/camera.h"
#include "engine/scene/moves.h"
#include "engine/ui/fit_screen.h"
#include "engine/ui/graphic.h"
#include "ui/start_steps.h"

static const InTemplates<SplashScreen> registered("SplashScreen");

void SplashScreen::Show() {
    constexpr int kFront = 31;
    const auto content = New<ContentManager>();  // ContentService doesn't exist yet.
    auto* model = content->GetObjectByName("splash");
    if (!model) return;
    auto* canvas = Scene::Add("SplashScreen");
    canvas->stays = true;
    auto& screen = FitScreen::AddTo(*canvas, kFront);
    canvas->AddChild(Templates::Copy(*model));
    screen.Fit();
}

void SplashScreen::OnStart() {
    constexpr double kFade = 0.3;
    const auto& pictures = Owner()->Children();
    Tween all(this);
    for (std::size_t i = 0; i < pictures.size(); ++i) {
        const double from = seconds_per_picture_ * static_cast<double>(i);
        pictures[i]->box->SetAlpha(i == 0 ? 1 : 0);
        if (i > 0)
            all.Insert(from, FadeTo(pictures[i]->box, 1, kFade)).Insert(from, FadeTo(pictures[i - 1]->box, 0, kFade));
    }
    all.CallAt(seconds_per_picture_ * static_cast<double>(pictures.size()), [this] { all_shown_ = true; });
}
void SplashScreen::Update() {
    const auto start = AsyncInitService::Current();
    if (all_shown_ && start && start->IsCompleted<ShowLoadingWindowInitComponent>()) Owner()->Parent()->Destroy();
}
