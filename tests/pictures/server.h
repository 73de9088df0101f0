// For sights of a game that has a server.
#pragma once
#include "server/server.h"

GameServer& Server();   // from now on the game asks it
void SignInAtServer();  // as Mila, on the main screen
