// Migration step of version 3021, for players who have had the Sky Whale Kite, the best kite. Turns building sites of
// kites into finished kites. If the player has several Sky Whale Kites, all but one become the piece "Sky Whale Kite
// (spare)".
#pragma once
#include "engine/base/json_fwd.h"

void FinishKites(Json& save);
