// Asks whether the player wants to quit the game. Called for the back key if there is nothing left to close.
#pragma once

void AskToQuit();

// Quits the game. If there is a server, uploads the save first, as the player may continue on another device. A second
// call doesn't wait for the upload.
void LeaveGame();
