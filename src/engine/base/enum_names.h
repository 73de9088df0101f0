// kEnumNames<E>[n] is the name of the enum value with the number n (0 to 31): "Sliced" for Shape::Sliced. Empty if
// there is no such value. An unscoped enum needs an explicit type (`enum Side : int`): without it, clang refuses to
// compile numbers beyond the last value.
#pragma once
#include <array>
#include <string_view>
#include <utility>

namespace detail {
template <auto V>
constexpr std::string_view NameOf() {
    // Contains for example "V = Image::Shape::Sliced;", or "V = (Image::Shape)9" if no value has the number 9.
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("V = ") + 4);
    text = text.substr(0, text.find_first_of(";]"));
    text.remove_prefix(text.rfind(':') + 1);
    return text.find(')') == text.npos ? text : std::string_view();
}
}  // namespace detail

template <class E>
constexpr auto kEnumNames = []<int... N>(std::integer_sequence<int, N...>) {
    return std::array{detail::NameOf<static_cast<E>(N)>()...};
}(std::make_integer_sequence<int, 32>());
