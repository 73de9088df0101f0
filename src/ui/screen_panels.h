// Where the screen's own panels lie over the board, in pixels: whatever there takes a finger.
#pragma once
#include <vector>
#include "engine/base/geometry.h"

std::vector<Rect> ScreenPanels();
