// UTF-8, character by character. Broken bytes read as U+FFFD, one for each stretch that can't be read.
#pragma once
#include <string>
#include <string_view>

char32_t NextCharacter(std::string_view text, std::size_t& at);  // moves `at` behind it
void AppendCharacter(std::string& text, char32_t c);
std::string Utf8(std::u32string_view characters);
std::u32string Characters(std::string_view text);
