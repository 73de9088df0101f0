#include "board/lockers.h"
#include <algorithm>
#include "engine/base/holds.h"

bool Lockers::IsLocked(const std::vector<std::type_index>& ignoredByTypes) const {
    return std::any_of(lockers_.begin(), lockers_.end(),
                       [&](const Hold& hold) { return !Holds(ignoredByTypes, hold.type); });
}

void Lockers::Unlock(const Object& locker) {
    const auto first =
        std::find_if(lockers_.begin(), lockers_.end(), [&](auto& hold) { return hold.locker_id == locker.Id(); });
    if (first != lockers_.end()) lockers_.erase(first);
}

void Lockers::UnlockAll(const Object& locker) {
    std::erase_if(lockers_, [&](auto& hold) { return hold.locker_id == locker.Id(); });
}

bool Lockers::IsHeldBy(const Object& locker) const {
    return std::any_of(lockers_.begin(), lockers_.end(), [&](auto& hold) { return hold.locker_id == locker.Id(); });
}
