#pragma once
#include "board/piece_ids.h"
