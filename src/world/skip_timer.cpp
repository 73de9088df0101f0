#include "world/skip_timer.h"
#include "ui/ui_manager.h"

void SkipTimerOffer::Show() const {
    const auto ui = UIService::Current();
    if (ui && Timer && Timer->IsStarted && Timer->SecondsLeft() >= 1) ui->ShowWindow(*this);
}
