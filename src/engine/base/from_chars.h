// std::from_chars, also for floating-point numbers: libc++ before release 20 has it for integers only.
#pragma once
#include <charconv>

template <class Number>
std::from_chars_result FromChars(const char* from, const char* to, Number& n) {
    return std::from_chars(from, to, n);
}

#if defined(_LIBCPP_VERSION) && _LIBCPP_VERSION < 200000
#include <cerrno>
#include <cmath>
#include <concepts>
#include <locale>
#include <string>
#include <string_view>

template <std::floating_point Number>
std::from_chars_result FromChars(const char* from, const char* to, Number& n) {
    static const locale_t c_locale = newlocale(LC_ALL_MASK, "C", nullptr);  // Other locales may expect 1,5 for 1.5.
    const std::string_view text(from, to);
    // strtod accepts more than std::from_chars, such as leading spaces and 0x10. Cut the text off before such
    // characters.
    const std::string number(text.substr(0, text.find_first_not_of("0123456789.-+eEinftyaINFTYA")));
    char* end = nullptr;
    errno = 0;
    Number read;
    if constexpr (std::same_as<Number, float>) read = strtof_l(number.c_str(), &end, c_locale);
    else read = strtod_l(number.c_str(), &end, c_locale);
    if (end == number.c_str() || number[0] == '+') return {from, std::errc::invalid_argument};
    const char* const after = from + (end - number.c_str());
    if (errno == ERANGE && (read == 0 || std::isinf(read))) return {after, std::errc::result_out_of_range};
    n = read;
    return {after, std::errc()};
}
#endif
