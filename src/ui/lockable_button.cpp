#include "ui/lockable_button.h"
#include "core/audio_service.h"
#include "engine/ui/graphic.h"
#include "ui/hint_line.h"

static const InTemplates<LockableButton, Button> button("LockableButton");

void LockableButton::SetLocked(bool on, std::string why) {
    why_ = std::move(why);
    if (std::exchange(locked_, on) == on) return;
    for (auto* image : (face ? face->Owner() : Owner())->AllBelow<Image>(true))
        image->SetMaterial(on ? Material::Named("GrayscaleUIButton") : nullptr);
}
void LockableButton::Click(const Finger& f) {
    if (!locked_) return Button::Click(f);
    PlaySound(SoundId::ButtonClick);
    if (why_.empty()) HintLine::AddError("common.message.forbidden");
    else HintLine::AddErrorWithoutPreprocessing(why_);
}
