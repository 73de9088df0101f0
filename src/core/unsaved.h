// Whoever changes anything that the game keeps (a balance, a quest, a piece) says so, and it is on disk seconds later.
// Costs nothing: say it as often as you like.
#pragma once
#include <cstdint>

namespace detail {
inline std::int64_t changes_to_save = 0;
}
inline void SomethingToSave() { ++detail::changes_to_save; }
inline std::int64_t ChangesToSave() { return detail::changes_to_save; }  // so far; for whoever saves
