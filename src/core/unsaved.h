// Call MarkUnsaved() after every change of saved data, such as a balance, a quest or a piece. The game is then
// saved within seconds. The call costs nothing, so call it as often as you like.
#pragma once
#include <cstdint>

namespace detail {
inline std::int64_t changes_to_save = 0;
}
inline void MarkUnsaved() { ++detail::changes_to_save; }
// The number of changes so far in this run. If it is higher than at the last save, the game must be saved again.
inline std::int64_t ChangeCount() { return detail::changes_to_save; }
