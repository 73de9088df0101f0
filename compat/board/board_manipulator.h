#pragma once
#include "merge/board_manipulator.h"
