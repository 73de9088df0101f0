#include "windows/shop/islander_at_side.h"
#include "ui/ui_manager.h"

static const InTemplates<IslanderAtSide> registered("IslanderAtSide");

void IslanderAtSide::Enter(std::string_view id) {
    if (!who_) {
        who_ = UIService::Current()->PoolContainer().Create<IslanderView>("ui/islander");
        Where()->AddChild(Share(who_->Where()), Keep::Nothing);
    }
    who_->Show(id, CharacterSide::Left);
    Slide(-1300, -480, Ease::OutBack);
}
void IslanderAtSide::Slide(float from, float to, Ease::Fn ease) {
    Tween::Kill(this);
    auto* box = Where()->box;
    box->SetAt({from, box->At().y});
    Tween(this).Append(To(box, &Box::At, &Box::SetAt, Vec2{to, box->At().y}, 0.5).Ease(ease));
}
