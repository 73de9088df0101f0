// For sights of a game that has a server.
#pragma once
#include "engine/app/moment.h"
#include "server/server.h"

GameServer& Server();   // from now on the game asks it
void SignInAtServer();  // as Mila, on the main screen

template <class Met>
void FramesUntil(Met met) {  // as slowly as a real wire answers
    for (int i = 0; i < 5000 && !met(); ++i) {
        Moment::Frames(1, 0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}
