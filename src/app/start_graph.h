// The start-up steps of the game, and which steps each of them waits for. Some run again when the game is reloaded for
// another island, language or profile. The order of the lines in start_graph.cpp matters: of several steps that are
// ready, the first one starts first.
#pragma once
#include <string>

class AsyncInitManager;

void AddStartSteps(AsyncInitManager& start);

// Saves the game and loads the board of the island `field`, which may be the current one. Does nothing while the game
// starts or reloads.
void ReloadScene(const std::string& field, bool change_language = false);
