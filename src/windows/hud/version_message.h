// Shows what the support team needs to know: the player's ids, the versions of the game and its content, and whether
// the server responds.
#pragma once

void TellVersion();
