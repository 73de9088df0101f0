// What the graphics chip and the screen of this device do, for who hunts a fault there.
#pragma once

struct DisplayLimits {
    static int LargestTexture();  // its side, in texels; 0: nothing can be drawn
    static bool MaySleep();       // the screen goes dark when nobody touches it
};
