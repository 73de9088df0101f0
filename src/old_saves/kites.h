// Migration step of version 3021, for players who have had the Sky Whale Kite, the best kite. Turns building sites of
// kites into finished kites, and all Sky Whale Kites but one into spare ones.
#pragma once
#include "engine/base/json_fwd.h"

void FinishKites(Json& save);
