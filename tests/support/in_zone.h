// Sets the device's time zone until the end of the scope. After that, the machine's own zone applies, not the previous
// one.
#pragma once
#include <cstdlib>
#include "engine/system/time.h"

struct InZone {
    explicit InZone(const char* zone) {
        setenv("TZ", zone, 1);
        DeviceClock::RereadZone();
    }
    ~InZone() {
        unsetenv("TZ");
        DeviceClock::RereadZone();
    }
};
