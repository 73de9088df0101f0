// The islands of events. One is fresh when its event begins; what was won there for home waits until the player is
// back.
#pragma once
#include <string_view>

class UserProfile;

struct Islands {
    static void Clear(std::string_view field);  // not the one that is played
    static void ClearAll(UserProfile& left);    // with their events, which begin anew; of a profile that isn't played
    static void BringHome();                    // what waits, if the player is there; at the next calm moment
    static bool HasGone();  // the one that she left the game on: it waited for her as long as it could
};
