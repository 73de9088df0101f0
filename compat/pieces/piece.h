#pragma once
#include "board/piece.h"
