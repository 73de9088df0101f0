#include "world/skip_timer.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "economy/timer_price.h"
#include "ui/message.h"

void SkipTimerOffer::Show() const {
    if (!Timer || !Timer->IsStarted || Timer->SecondsLeft() < 1) return;
    const bool free = TimerPrice::IsFree(*Timer);
    const auto skip = [timer = Timer, location = Location, reason = Reason] {  // unless it ended meanwhile
        if (timer) TimerPrice::FastComplete(*timer, location, reason);
    };
    Message{.Tag = "SkipTimer",
            .Title = LocalizationService::Get("window.timerComplete.title"),
            .Text = Text,
            .Image = Reason,
            .Timer = Timer,
            .AcceptLabel =
                free ? LocalizationService::Get("common.button.free") : CurrencyText::Of(TimerPrice::Get(*Timer)),
            .CancelLabel = LocalizationService::Get("common.button.stop"),
            .IsBuy = !free,
            .OnAccept = {Timer.Get(), skip},
            .OnCancel = OnCancel}
        .Show();
}
