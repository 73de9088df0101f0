// Records stood in saves as decimal texts and objects once. The steps of 3026 to 3028 pack them (core/packed.h).
#pragma once
#include <functional>
#include <string_view>
#include "engine/base/json_fwd.h"

void PackSequences(Json& save);
void PackBoards(Json& save);
void PackQuests(Json& save);

// From then on: how often it was done what an open quest of the home island asks for, by the name of each task.
void EditCounts(Json& save, const std::function<void(std::string_view task, int& done)>& edit);
