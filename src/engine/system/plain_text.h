// Converts numbers, lists, UTF-8 and UTF-16 for files and servers. The results don't depend on the device's language.
// For text that the player sees use culture.h.
#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// At most 7 significant digits: 0.75, 1E-05, 1.5E+10. ReadFloat() may return a slightly different number.
std::string FloatText(float value);

// Null if the text isn't a whole number or the number is too large for the type. A sign and white space around the
// number are allowed.
std::optional<std::int32_t> ReadInt(std::string_view text);
std::optional<std::int64_t> ReadLong(std::string_view text);
std::optional<float> ReadFloat(std::string_view text);  // For example "1.5" or "-1E-05".
std::optional<double> ReadDouble(std::string_view text);

enum class Empty { Keep, Drop };
// The parts point into `text`, which must outlive them.
std::vector<std::string_view> Split(std::string_view text, char at, Empty empty = Empty::Keep);
template <std::same_as<std::string> Passing>
std::vector<std::string_view> Split(Passing&&, char, Empty = Empty::Keep) = delete;
std::string_view Trimmed(std::string_view text);  // Without white space at both ends.
// True if equal except for upper and lower case, such as "Content-Type" and "content-type". For ASCII only.
bool EqualIgnoringCase(std::string_view a, std::string_view b);

// All characters are preserved, even U+0000. Invalid input becomes U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view units);
