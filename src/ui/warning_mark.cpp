#include "ui/warning_mark.h"
#include "ui/window.h"

static const InTemplates<WarningMark> mark("WarningMark");

void WarningMark::Show(bool on) {
    if (std::exchange(shown_, on) == on) return;
    Tween::Kill(this);
    auto* animator = Where()->Get<Animator>();
    if (on) {
        Where()->SetActive(true);
        animator->Play("Start");
        if (auto* window = Window::Of(*Where()))
            closed_ = window->OnGone.Connect(this, [this] {
                shown_ = false;
                Where()->SetActive(false);
            });
    } else {
        animator->Play("Stop");
        Tween(this).Wait(animator->Seconds("Stop")).Call([this] { Where()->SetActive(false); });
    }
}
