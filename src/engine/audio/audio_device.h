// Where sounds come out. There may be no such place: then all is silent and goes on the same.
#pragma once
#include <cstdint>
#include <vector>

struct AudioDevice {
    static bool Ready();         // opens it on the first question; false: silence
    static void Pause(bool on);  // with the application: sounds stand still and go on from there
    static void Close();         // no clip or source may be left

    // For tests: sounds are mixed into memory, when asked, in place of being heard. One channel, 16 bits.
    static constexpr int kRecordRate = 44100;
    static bool Record();  // false when this machine can't
    static std::vector<std::int16_t> Recorded(double seconds);
};
