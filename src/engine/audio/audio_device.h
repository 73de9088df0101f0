// The sound output. On a machine without one, the game runs silently and is otherwise the same.
#pragma once
#include <cstdint>
#include <vector>
#include "engine/base/signal.h"

struct AudioDevice {
    // Opens the device at the first call. Returns false if there is no device at the moment.
    static bool Ready();
    static void Pause(bool on);  // Pauses or resumes all sounds, together with the application.
    static bool IsPaused();
    static void Close();
    // False: the device is about to be closed, together with its OpenAL sources and buffers. True: another device was
    // opened, because the sound server has restarted or a device was found at last. Not raised by Ready().
    static Signal<bool> OnOpen;
    static bool Lost();  // True if the sound server has ended: sounds don't advance any more.

    // For tests: Record() mixes all sounds into memory instead of playing them. Recorded() returns the next `seconds`
    // of the mix, as 16-bit mono.
    static constexpr int kRecordRate = 44100;
    static bool Record();  // Returns false if the OpenAL library can't do this.
    static std::vector<std::int16_t> Recorded(double seconds);
};
