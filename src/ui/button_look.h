// What buttons made of ui/button_green and its like show. Each has a picture, face/frame, and a text, face/label.
#pragma once
#include "engine/ui/controls.h"

enum class ButtonColor { Red, Green, Blue, Cream, Grey };

void SetText(const Button& button, std::string text);
void SetColor(const Button& button, ButtonColor color);

void TakeTurns(Button& comes, Button& goes);  // two in one place: the one shrinks away as the other grows
