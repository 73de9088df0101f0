// What those who help players have prepared for one of them: a whole island, or what she was missing. It waits at the
// server until she asks for help, and is opened there once; should the game end before it has taken its place here, it
// is there when she asks again.
//
//     ClientSupport::Get(user, {this, &Help::OnFound});
#pragma once
#include <optional>
#include "core/record.h"
#include "engine/base/later.h"
#include "profile/profile_error.h"

struct ClientSupportDef {
    std::string Id, Data;                  // what to do, as JSON
    std::string StartMessage, EndMessage;  // for the player, before and after; perhaps none
    std::string Version;                   // of the game for which it is; "*": any
    bool IsConsumed = false;               // opened at the server already
    void Describe(Members& m) { m("Id", Id)("Data", Data)("StartMessage", StartMessage)("EndMessage", EndMessage); }
};

struct ClientSupport {
    static void Get(const std::string& userId, Later<const std::optional<ClientSupportDef>&> done);  // none: nothing
    // Without an error the island that is played can't be saved any more, and the game must be loaded anew.
    static void ConsumeAndApplyDef(const ClientSupportDef& patch, Later<const std::optional<ProfileError>&> done);
};
