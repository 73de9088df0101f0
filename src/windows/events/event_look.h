// Texts that the windows and buttons of events share.
#pragma once
#include <string>
#include <string_view>

class TimerComponent;

namespace EventLook {
// Time left on the timer, such as "2d 14h 05m". `key`: key of a text to show before the time, such as "Ends in".
std::string TimeLeft(std::string_view key, const TimerComponent& timer);
std::string TimeLeft(const TimerComponent& timer);
std::string ShortTimeLeft(const TimerComponent& timer);  // Only the two largest units: "2d 14h".
// Text with the key "window.event.<event>.<which>".
std::string EventText(std::string_view event, std::string_view which);
}  // namespace EventLook
