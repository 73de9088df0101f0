// std::from_chars, also for fractions where the library has it for whole numbers only: libc++ before release 20.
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
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);  // elsewhere 1.5 may be 1,5
    const std::string_view text(from, to);
    // Without what strtod takes besides: blanks, a plus, 0x10.
    const std::string number(text.substr(0, text.find_first_not_of("0123456789.-+eEinftyaINFTYA")));
    char* end = nullptr;
    errno = 0;
    Number read;
    if constexpr (std::same_as<Number, float>) read = strtof_l(number.c_str(), &end, plain);
    else read = strtod_l(number.c_str(), &end, plain);
    if (end == number.c_str() || number[0] == '+') return {from, std::errc::invalid_argument};
    const char* const after = from + (end - number.c_str());
    if (errno == ERANGE && (read == 0 || std::isinf(read))) return {after, std::errc::result_out_of_range};
    n = read;
    return {after, std::errc()};
}
#endif
