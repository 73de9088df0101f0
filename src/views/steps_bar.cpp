#include "views/steps_bar.h"

static const InTemplates<StepsBar> registered("StepsBar");

void StepsBar::Describe(Fields<StepsBar>& f) {
    f.Bind("fill", &StepsBar::now_).BindIfAny("light", &StepsBar::next_).Bind("dots", &StepsBar::dots_);
}

void StepsBar::Init(int steps) {
    constexpr float kWidth = 4;
    Owner()->SetActive(steps != -1);
    while (!dots_->Owner()->Children().empty()) dots_->Owner()->Children().front()->Destroy();
    for (int i = 1; i < steps; ++i) {
        auto* dot = dots_->Owner()->AddChild("dot");
        auto* box = dot->Add<Box>();
        const float at = static_cast<float>(i) / static_cast<float>(steps);
        box->SetAnchors({at, 0}, {at, 1});
        box->SetInsets({-kWidth / 2, 0, -kWidth / 2, 0});
        auto* line = dot->Add<Image>();
        line->SetSprite("ui_plain");
        line->SetColor(*Color::From("#5A3216"));
    }
}
void StepsBar::Show(float now, float next) {
    now_->SetFillAmount(now);
    now_->SetColor({1, 1, 1, next_ ? 0.5F : 1});
    if (next_) next_->SetFillAmount(next);
}
