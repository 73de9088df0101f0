// Where sounds come out. There may be no such place: then all is silent and goes on the same.
#pragma once
#include <cstdint>
#include <vector>
#include "engine/base/signal.h"

struct AudioDevice {
    static bool Ready();         // opens it on the first question; false: silence, until one is found
    static void Pause(bool on);  // with the application: sounds stand still and go on from there
    static bool IsPaused();
    static void Close();
    // False: it is closed, and all that it held for us is gone. True: there is another one. That happens when the sound
    // server ends and begins anew, and where none answered until now.
    static Signal<bool> OnOpen;
    static bool Lost();  // the server is gone: what was heard stands still

    // For tests: sounds are mixed into memory, when asked, in place of being heard. One channel, 16 bits.
    static constexpr int kRecordRate = 44100;
    static bool Record();  // false when this machine can't
    static std::vector<std::int16_t> Recorded(double seconds);
};
