// For stored records that are whole but for a value or two that this game can't read: one of a kind that it doesn't
// know, say.
#pragma once
#include <string>
#include "engine/base/json_fwd.h"

// Takes out of `record`, the stored form of a class of RecordKinds, what can't be read, each with a line in the log: of
// a list the one item, else the member, which then keeps its default. False: most of it can't be read.
bool LeaveOutStrange(Json& record, const std::string& kind);
