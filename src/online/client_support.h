// Patches that the support team has prepared for one player: a whole new save, or changes such as missing currency. The
// player gets the patch by opening Help in the settings. The server hands out each patch only once, so the game saves
// the patch before it is applied: if the game ends in between, the player can open Help again.
//
//     ClientSupport::Get(user, {this, &Help::OnFound});
#pragma once
#include <optional>
#include "core/record.h"
#include "engine/base/later.h"
#include "profile/profile_error.h"

struct ClientSupportDef {
    std::string Id, Data;                  // `Data`: the changes, as JSON.
    std::string StartMessage, EndMessage;  // Shown to the player before and after. May be empty.
    std::string Version;                   // The version of the game that can use the patch. "*": any.
    bool IsConsumed = false;               // True if the server has already marked the patch as used.
    void Describe(Members& m) { m("Id", Id)("Data", Data)("StartMessage", StartMessage)("EndMessage", EndMessage); }
};

struct ClientSupport {
    // `done` gets null if there is no patch for this player, or no response from the server.
    static void Get(const std::string& userId, Later<const std::optional<ClientSupportDef>&> done);
    // `done` gets null on success. The patched save is then in the slot, and the running game can't be saved any more:
    // reload the game.
    static void ConsumeAndApplyDef(const ClientSupportDef& patch, Later<const std::optional<ProfileError>&> done);
};
