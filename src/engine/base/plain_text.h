// Texts of files and saves, the same on every device whatever its language: splitting, and numbers in and out.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class EmptyParts { Keep, Drop };
std::vector<std::string_view> Split(std::string_view text, char separator, EmptyParts empty = EmptyParts::Keep);
std::string_view Trimmed(std::string_view text);  // without the blanks around it

// Blanks around and a sign are fine; anything else, or a number that doesn't fit, reads as none.
std::optional<std::int64_t> ParseLong(std::string_view text);
std::optional<std::int32_t> ParseInt(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);

std::string FloatText(float value);  // at most 7 digits: 0.75, 1.5E-05, 1E+10
