// Text the way files and servers write it, whatever the device's language: numbers, lists, UTF-8 and 16-bit units.
#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// At most 7 significant digits: 0.75, 1E-05, 1.5E+10. Reads back as nearly the same number.
std::string FloatText(float value);

// A whole number in the text, blanks around it and a sign allowed; none for anything else or when it doesn't fit.
std::optional<std::int32_t> ReadInt(std::string_view text);
std::optional<std::int64_t> ReadLong(std::string_view text);
std::optional<float> ReadFloat(std::string_view text);  // "1.5", "-1E-05"
std::optional<double> ReadDouble(std::string_view text);

enum class Empty { Keep, Drop };
// The parts point into `text`, which must outlive them.
std::vector<std::string_view> Split(std::string_view text, char at, Empty empty = Empty::Keep);
template <std::same_as<std::string> Passing>
std::vector<std::string_view> Split(Passing&&, char, Empty = Empty::Keep) = delete;
std::string_view Trimmed(std::string_view text);           // without the white space around it
bool SameLetters(std::string_view a, std::string_view b);  // "Content-Type" and "content-type"

// Every character survives both ways, U+0000 and noncharacters too. What is no text becomes U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view units);
