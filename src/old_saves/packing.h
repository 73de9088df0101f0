// Records stood in saves as decimal texts and objects once. The steps of 3026 to 3028 pack them (core/packed.h).
#pragma once
#include "engine/base/json_fwd.h"

void PackSequences(Json& save);
void PackBoards(Json& save);
void PackQuests(Json& save);
