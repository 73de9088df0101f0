#pragma once
#include "core/board_position.h"
