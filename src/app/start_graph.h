// Which steps start the game, what each waits for, and which of them run again when the game moves to another field,
// language or profile. The order of both lists matters: of steps that are ready together the earlier one starts first.
#pragma once
#include <string>

class AsyncInitManager;

void AddStartSteps(AsyncInitManager& start);

// Leaves the board and comes back to that of `field`. Does nothing while the game starts or reloads.
void ReloadScene(const std::string& field, bool change_language = false);
