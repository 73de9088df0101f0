// The names of an enum's first values, as the compiler knows them: "Sliced" for Shape::Sliced. Empty where it has none.
// A plain enum must name its type, as `enum Side : int`: else clang allows no value beyond its last.
#pragma once
#include <array>
#include <string_view>
#include <utility>

namespace detail {
template <auto V>
constexpr std::string_view NameOf() {
    // "... V = Image::Shape::Sliced; ..." or "... V = (Image::Shape)9 ..."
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
}
(std::make_integer_sequence<int, 32>());
