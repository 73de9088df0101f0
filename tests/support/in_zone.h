// Tests in a time zone of their own choice.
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
