// How the player's device writes dates and numbers. For the screen only: files and servers use plain_text.h.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/system/time.h"

struct Culture {
    static std::vector<std::string> Languages();    // "en", "pt-BR": what the player reads, the dearest first
    static std::string ShortDate(DateTime date);    // 05/01/2024
    static std::string DateAndTime(DateTime date);  // 05/01/2024 13:45:10
    static std::string DecimalSign();
    static std::string Number(float value);  // at most 7 digits
    static std::optional<float> ReadNumber(std::string_view text);
    static std::string Lower(std::string_view text);
    static void Reread();  // after a pause: the player may have changed it
};
