#include "ui/waiting.h"
#include "ui/ui_manager.h"

void Waiting::Show() const {
    const auto ui = UIService::Current();
    const auto shown = ui ? ui->GetShowed(kWindow) : nullptr;
    const auto* model = ui ? ui->GetShowedModel<Waiting>() : nullptr;
    const bool outlasts = model && model->ClosesOnFocus && !ClosesOnFocus;
    if (ui && (!shown || shown->GetState() == Window::State::Closing || outlasts)) ui->ShowWindow(*this);
}
void Waiting::Hide() {
    const auto ui = UIService::Current();
    if (!ui) return;
    ui->CancelWaiting(kWindow);  // Cancels a Show() that waits until the window has closed.
    ui->CloseWindow(kWindow);
}
