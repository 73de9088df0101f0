// Tools for what lies below the game: its queue, its memory, its notices, and a start without it.
#pragma once
#include "engine/base/later.h"

void QueueTenMessages();  // one after the other, each once the one before it is closed
void FreeMemory();        // of all that nobody uses
void ShowNotices();       // what the device would tell the player now, in the next seconds
void ShowAllNotices();    // one of each sort, from a minute on

// Content, icons and the bundles that came with the game, and nothing else: for a scene that tries a part alone.
void StartWithoutGame(Later<> on_complete);
