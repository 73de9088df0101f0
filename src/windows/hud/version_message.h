// What support needs to know: which player, and which game.
#pragma once

void TellVersion();
