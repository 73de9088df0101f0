// Text and colour of buttons whose template extends ui/button_green or a similar one. Green: the normal action. Blue:
// the player pays for something. Red: the action can't be undone. Blue and red buttons ignore taps that may have been
// meant for something else (see Button::careful).
#pragma once
#include "engine/ui/controls.h"

enum class ButtonColor { Red, Green, Blue, Cream, Grey };

void SetText(const Button& button, std::string text);
void SetColor(Button& button, ButtonColor color);

// For two buttons in the same place: `goes` shrinks while `comes` grows.
void SwapButtons(Button& comes, Button& goes);
