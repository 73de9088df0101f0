// Formats dates and numbers as set on the player's device. Only for text that the player sees: files and servers need
// plain_text.h.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/system/time.h"

struct Culture {
    // Languages that the player reads, such as "en" or "pt-BR", preferred ones first.
    static std::vector<std::string> Languages();
    static std::string ShortDate(DateTime date);    // For example 05/01/2024.
    static std::string DateAndTime(DateTime date);  // For example 05/01/2024 13:45:10.
    static std::string DecimalSign();
    static std::string Number(float value);  // At most 7 significant digits.
    static std::optional<float> ReadNumber(std::string_view text);
    static std::string Lower(std::string_view text);
    static void Reread();  // Reads the device's settings again. Call after a pause: the player may have changed them.
};
