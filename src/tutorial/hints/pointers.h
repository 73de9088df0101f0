// Hints that point at something other than a piece. Each function returns false if there is nothing to show.
#pragma once
#include <string_view>

bool PointAtFog(std::string_view uid);
bool PointAtNextFog();  // See FogsDataManager::GetNextFog().
bool PointAtFirefly();  // Ignores fireflies that bring no piece.

enum class HintButton { Market, Orders, Energy };
bool PointAtButton(HintButton button);

bool ExplainFives();  // Shows a message: merging five pieces makes two new ones.
