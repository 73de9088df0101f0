#include "ui/tap_to_continue.h"
#include "core/localization.h"
#include "engine/scene/moves.h"

static const InTemplates<TapToContinue> registered("TapToContinue");

void TapToContinue::Show(double after) {
    constexpr double kFade = 0.4;
    constexpr float kFaint = 0.75F;  // Lowest alpha while pulsing. Still readable on parchment.
    constexpr auto kKey = "common.message.tapToContinue";
    auto* label = Owner()->Get<Label>();
    label->SetText(LocalizationService::Get(kKey, kKey));
    label->SetAlpha(0);
    Tween::Kill(this);
    Tween(this).RealTime().Wait(after).Append(FadeTo(label, 1, kFade)).Call([this, label] {
        Tween(this).RealTime().Append(FadeTo(label, kFaint, kFade * 2).Ease(Ease::InOutSine)).Yoyo();
    });
}
void TapToContinue::Hide() {
    Tween::Kill(this);
    Owner()->Get<Label>()->SetAlpha(0);
}
