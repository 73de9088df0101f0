// Json objects keep the order in which their members were added. Include this file in .cpp files, json_fwd.h in
// headers.
#pragma once
#include <nlohmann/json.hpp>
#include "engine/base/json_fwd.h"
#include "engine/base/ordered_map.h"
