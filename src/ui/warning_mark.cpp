#include "ui/warning_mark.h"
#include "ui/window.h"

static const InTemplates<WarningMark> mark("WarningMark");

void WarningMark::Show(bool on) {
    if (std::exchange(shown_, on) == on) return;
    Tween::Kill(this);
    auto* animator = Owner()->Get<Animator>();
    if (on) {
        Owner()->SetActive(true);
        animator->Play("Start");
        if (auto* window = Window::Of(*Owner()))
            closed_ = window->OnAfterClosed.Connect(this, [this] {
                shown_ = false;
                Owner()->SetActive(false);
            });
    } else {
        animator->Play("Stop");
        Tween(this).Wait(animator->Seconds("Stop")).Call([this] { Owner()->SetActive(false); });
    }
}
