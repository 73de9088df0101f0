// The islands of events. An island is reset when its event begins. Pieces for the main island that the player earns on
// an event's island wait until the player is back.
#pragma once
#include <string_view>

class UserProfile;

struct Islands {
    static void Clear(std::string_view field);  // Resets an island that isn't being played.
    // Resets all islands of events, together with their events. Only for a profile that isn't being played.
    static void ClearAll(UserProfile& left);
    // Grants the pieces that wait for the main island, at the next calm moment. Does nothing on other islands.
    static void GrantWaitingPieces();
    // True if the player left the game on an event's island that has disappeared since.
    static bool IsPlayedIslandGone();
};
