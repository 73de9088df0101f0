// Developer tools for technical parts of the game: queued actions, memory, notifications, partial start-up.
#pragma once
#include "engine/base/later.h"

void QueueTenMessages();  // Tests the queue: each message waits until the previous one is closed.
void FreeMemory();        // Frees unused pictures and unused heap memory.
void ShowNotices();       // Sends the notifications that the player would get while away, one every 5 seconds.
void ShowAllNotices();    // Schedules one notification of each type, the first after a minute.

// Loads only content, icons and the asset bundles that come with the game. For testing a single part of the game.
void StartWithoutGame(Later<> on_complete);
