// Server and sign-in, for moments that need them.
#pragma once
#include "engine/app/moment.h"
#include "server/server.h"

GameServer& Server();   // Starts the server if needed. From then on, the game uses it.
void SignInAtServer();  // Opens the main screen and signs in as Mila.

template <class Met>
// Runs frames until `met` returns true, slowly enough for real responses. Gives up after 5000 frames.
void FramesUntil(Met met) {
    for (int i = 0; i < 5000 && !met(); ++i) {
        Moment::Frames(1, 0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}
