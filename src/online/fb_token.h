// The player's account at Facebook, as far as the device knows it: she signs in there with the device and never with
// the game, which only shows this token when it asks for her friends.
#pragma once
#include "engine/system/time.h"

struct FbTokenHelper {
    struct AccessToken {
        std::string TokenString;  // lets in whoever has it: never logged
        std::string UserId;
        DateTime ExpireDate{};
        std::optional<DateTime> LastRefreshDate{};
    };
    // None: nobody is signed in there, or the device can't tell. Ask again rather than keep it: it ends with the
    // sign-in.
    static std::optional<AccessToken> SyncTolmFbWithNative();
};
