// The question whether the player really leaves, when the back key has nothing left to close, and the way out.
#pragma once

void AskToQuit();

// Where saves also go elsewhere, that is done first: she may go on from another device. Told twice, it is not waited
// for.
void LeaveGame();
