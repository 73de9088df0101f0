// Kites are made without building sites since 3021, and a player needs only one Sky Whale Kite.
#pragma once
#include "engine/base/json_fwd.h"

void FinishKites(Json& save);
