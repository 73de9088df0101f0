// What buttons made of ui/button_green and its like show. Each has a picture, face/frame, and a text, face/label. Green
// does it, blue pays, red can't be undone: these two are careful, so that no hasty finger presses them.
#pragma once
#include "engine/ui/controls.h"

enum class ButtonColor { Red, Green, Blue, Cream, Grey };

void SetText(const Button& button, std::string text);
void SetColor(Button& button, ButtonColor color);

void TakeTurns(Button& comes, Button& goes);  // two in one place: the one shrinks away as the other grows
