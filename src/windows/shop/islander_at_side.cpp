#include "windows/shop/islander_at_side.h"
#include "ui/ui_manager.h"

static const InTemplates<IslanderAtSide> registered("IslanderAtSide");

void IslanderAtSide::Enter(std::string_view id) {
    if (!islander_) {
        islander_ = UIService::Current()->PoolContainer().Create<IslanderView>("ui/islander");
        Owner()->AddChild(Share(islander_->Owner()), Keep::Nothing);
    }
    islander_->Show(id, CharacterSide::Left);
    Slide(-1300, -480, Window::Of(*Owner())->show_seconds, Ease::OutBack);
}
void IslanderAtSide::Leave() { Slide(-480, -1300, Window::Of(*Owner())->close_seconds, Ease::InBack); }
void IslanderAtSide::Slide(float from, float to, double seconds, Ease::Fn ease) {
    Tween::Kill(this);
    auto* box = Owner()->box;
    box->SetAt({from, box->At().y});
    Tween(this).Append(To(box, &Box::At, &Box::SetAt, Vec2{to, box->At().y}, seconds).Ease(ease));
}
