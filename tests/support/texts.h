#pragma once

void LoadTexts();  // Loads the game's fonts and text styles. Does nothing if they are loaded already.
