#pragma once
#include "app/board_assembly.h"
