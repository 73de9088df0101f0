// Migration steps of versions 3026 to 3028: records that were decimal text or JSON objects become packed text
// (core/packed.h).
#pragma once
#include <functional>
#include <string_view>
#include "engine/base/json_fwd.h"

void PackSequences(Json& save);
void PackBoards(Json& save);
void PackQuests(Json& save);

// For steps after version 3028. Calls `edit` for each task of the main island's active quests. `done` is the player's
// progress and may be changed. The saved target of a changed task is lost: don't change tasks whose target is random or
// calculated.
void EditCounts(Json& save, const std::function<void(std::string_view task, int& done)>& edit);
