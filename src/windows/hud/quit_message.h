// The question whether the player really leaves, when the back key has nothing left to close.
#pragma once

void AskToQuit();
