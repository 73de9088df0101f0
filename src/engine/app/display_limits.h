// Limits of this device's graphics chip and screen, to find faults that occur only on some devices.
#pragma once

struct DisplayLimits {
    static int LargestTexture();  // Largest width and height, in pixels. 0 if nothing can be drawn.
    static bool MaySleep();       // True if the system may turn the screen off.
};
