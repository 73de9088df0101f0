#include "windows/events/event_look.h"
#include "core/localization.h"
#include "core/timer.h"
#include "ui/button_look.h"
#include "ui/ui_manager.h"

static std::string Left(const TimerComponent& timer, const DateTimeExtension::Look& look) {
    const auto until = timer.IsStarted ? timer.CompleteTime : DateTimeExtension::GetCurrentTime();
    return DateTimeExtension::GetTimeLeftText(until, true, look);
}
std::string EventLook::TimeLeft(std::string_view key, const TimerComponent& timer) {
    return LocalizationService::Get(key, key) + "  " +
           Left(timer, {.icon = true, .format = "{0} {1}", .colon = false, .days = true});
}
std::string EventLook::TimeLeft(const TimerComponent& timer) { return Left(timer, {.colon = false, .days = true}); }
std::string EventLook::ShortTimeLeft(const TimerComponent& timer) {
    return Left(timer, {.colon = false, .days = true, .two_numbers = true});
}
std::string EventLook::EventText(std::string_view event, std::string_view which) {
    const auto key = "window.event." + std::string(event) + "." + std::string(which);
    return LocalizationService::Get(key, key);
}

namespace {
// An "OK" button, which closes the window.
class OkButton : public Behaviour {
public:
    static void Describe(Fields<OkButton>&) {}
    void OnCreated() override {
        Owner()->Get<Button>()->OnClick.Connect(this, [this] { Window::Of(*Owner())->Close(); });
    }
    void OnEnabled() override { SetText(*Owner()->Get<Button>(), LocalizationService::Get("common.button.ok")); }
};
const InTemplates<OkButton> ok("OkButton");
}  // namespace
