// What hints point at besides pieces. Each answers whether there was something to show.
#pragma once
#include <string_view>

bool PointAtFog(std::string_view uid);
bool PointAtNextFog();  // that the player will want to lift
bool PointAtFirefly();  // that brings a piece, while one flies

enum class HintButton { Market, Orders, Energy };
bool PointAtButton(HintButton button);

bool ExplainFives();  // a letter with a picture
