#pragma once

void LoadTexts();  // the game's own fonts and styles, once a program
