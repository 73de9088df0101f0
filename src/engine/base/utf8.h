// UTF-8, character by character. Each invalid byte or incomplete character is read as U+FFFD.
#pragma once
#include <string>
#include <string_view>

// Returns the character that begins at byte `at`, and moves `at` to the next character.
char32_t NextCharacter(std::string_view text, std::size_t& at);
void AppendCharacter(std::string& text, char32_t c);
std::string Utf8(std::u32string_view characters);
std::u32string Characters(std::string_view text);
