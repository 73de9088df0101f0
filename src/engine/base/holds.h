// Returns true if the list contains the value. Replace by std::ranges::contains once all our compilers have it.
//     if (Holds(cells, cell)) ...
//     if (Holds(prices, Currency::Mana, &CurrencyPair::Currency)) ...
#pragma once
#include <algorithm>
#include <functional>

template <class List, class Value, class Projection = std::identity>
constexpr bool Holds(const List& list, const Value& value, Projection part = {}) {
    return std::ranges::find(list, value, part) != std::ranges::end(list);
}
