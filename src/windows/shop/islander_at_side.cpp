#include "windows/shop/islander_at_side.h"
#include "ui/ui_manager.h"

static const InTemplates<IslanderAtSide> registered("IslanderAtSide");

void IslanderAtSide::Enter(std::string_view id) {
    if (!who_) {
        who_ = UIService::Current()->PoolContainer().Create<IslanderView>("ui/islander");
        Where()->AddChild(Share(who_->Where()), Keep::Nothing);
    }
    who_->Show(id, CharacterSide::Left);
    Slide(-1300, -480, Window::Of(*Where())->show_seconds, Ease::OutBack);
}
void IslanderAtSide::Leave() { Slide(-480, -1300, Window::Of(*Where())->close_seconds, Ease::InBack); }
void IslanderAtSide::Slide(float from, float to, double seconds, Ease::Fn ease) {
    Tween::Kill(this);
    auto* box = Where()->box;
    box->SetAt({from, box->At().y});
    Tween(this).Append(To(box, &Box::At, &Box::SetAt, Vec2{to, box->At().y}, seconds).Ease(ease));
}
