// Returns the rectangles, in pixels, in which windows and their buttons catch all touches, so that the board gets none.
#pragma once
#include <vector>
#include "engine/base/geometry.h"

std::vector<Rect> ScreenPanels();
