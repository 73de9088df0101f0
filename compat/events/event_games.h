#pragma once
#include "core/event_games.h"
