// Saves hold the game at moments at which nothing is half done (core/half_done.h), and no action waits for the board.
#pragma once

struct WholeSave {
    static bool IsNow();
    static void Finish();  // makes it so
};
