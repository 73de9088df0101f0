// The access token of the player's Facebook account. The player signs in to Facebook on the device, not in the game.
// The game uses the token to request the player's name and friends, and to know whether they can post.
#pragma once
#include "engine/system/time.h"

struct FbTokenHelper {
    struct AccessToken {
        std::string TokenString;  // Secret: never log it.
        std::string UserId;
        DateTime ExpireDate{};
        std::optional<DateTime> LastRefreshDate{};
    };
    // Null if the player isn't signed in to Facebook, or the device can't tell. Don't keep the token, but call this
    // again: the token becomes invalid when the player signs out.
    static std::optional<AccessToken> SyncTolmFbWithNative();
};
