// A save could hold several wonders of a kind, and building sites of wonders behind fogs that still lay there. The step
// of 3010 leaves one of each kind at most, brings the missing ones by air ship, and pays for those it took.
#pragma once
#include "engine/base/json_fwd.h"

void LeaveOneMonumentOfEachKind(Json& save);
