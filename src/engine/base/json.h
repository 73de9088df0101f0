// Json with members in the order in which they were added. Include this in .cpp files; headers take json_fwd.h.
#pragma once
#include <nlohmann/json.hpp>
#include "engine/base/json_fwd.h"
#include "engine/base/ordered_map.h"
