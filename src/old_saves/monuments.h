// Migration step of version 3010. Old saves may contain several wonders of the same kind, and wonders whose fog isn't
// cleared yet. The step keeps at most one of each kind, sends missing building sites by air ship, and gives the player
// crystals as compensation.
#pragma once
#include "engine/base/json_fwd.h"

void LeaveOneMonumentOfEachKind(Json& save);
