// Texts and parts that the windows and buttons of events share.
#pragma once
#include <string>
#include <string_view>

class TimerComponent;

namespace EventLook {
std::string TimeLeft(std::string_view key, const TimerComponent& timer);  // "Ends in 2d 14h 05m"
std::string TimeLeft(const TimerComponent& timer);                        // "2d 14h 05m"
std::string ShortTimeLeft(const TimerComponent& timer);                   // "2d 14h"
std::string EventText(std::string_view event, std::string_view which);    // "window.event.GnomeRush.title"
}  // namespace EventLook
