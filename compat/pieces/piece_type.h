#pragma once
#include "board/piece_type.h"
