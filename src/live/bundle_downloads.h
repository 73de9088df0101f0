// Downloads missing pictures of islanders while the player plays: those of the islanders who are awake, and of the next
// two to wake. The pictures come in bundles, which are downloaded one after another. A failed download is retried after
// 30 seconds, and the delay doubles with each further retry. Without internet, the retry waits for the connection.
#pragma once

struct BundleDownloads {
    static void Queue();  // Starts the downloads. A reload of the game stops them.
};
