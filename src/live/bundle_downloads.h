// The pictures of islanders who wake soon are fetched while the player plays, one bundle after the other. What fails is
// tried again half a minute later, then after twice as long each time, and only while the device is connected.
#pragma once

struct BundleDownloads {
    static void Queue();  // from now on, until the queue is cleared
};
