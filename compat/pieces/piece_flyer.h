#pragma once
#include "board/piece_flyer.h"
