#pragma once
#include "pieces/match_action_builder.h"
