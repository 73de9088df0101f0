// The game should only be saved when no change is half done (core/half_done.h) and no board action is queued.
#pragma once

struct PendingChanges {
    static bool AreDone();
    static void Finish();  // Completes all half-done changes and queued actions.
};
