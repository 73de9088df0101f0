// Until fogs can be opened: a game of its own, saved apart from the player's, in which the first fogs of the main
// island are gone and young pieces lie about.
#pragma once

struct Playground {
    static void Enter();
};
