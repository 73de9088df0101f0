// Moments for screenshots that need the game's server: messages about versions, and the window that opens if no time
// server responds.
#include "pictures/server.h"
#include "core/addresses.h"
#include "engine/app/moment.h"
#include "engine/scene/scene.h"
#include "support/opened_game.h"
#include "windows/hud/version_message.h"

GameServer& Server() {
    static const TempFolder folder;
    static GameServer server(folder.path);
    Addresses::UseServer(server.Address());
    return server;
}

namespace {
void WaitFor(const char* window) {
    FramesUntil([&] { return UIService::Current() && UIService::Current()->IsShown(window); });
}

void ShowVersions(const char* versions) {
    Server().Write("versions.json", versions);
    Moment::Show("main");
    WaitFor("MessageWindow");
    Moment::Frames(60);
}
const Moment forced_update("forced-update",
                           [] { ShowVersions(R"({"min_version": "9.0.0", "last_version": "9.0.0"})"); });
const Moment update("update", [] { ShowVersions(R"({"min_version": "0.0.1", "last_version": "9.0.0"})"); });

const Moment version("version-server", [] {
    Server();
    Moment::Show("main");
    TellVersion();
    WaitFor("MessageWindow");
    Moment::Frames(60);
});
const Moment time_sync("time-sync", [] {
    Server().Write("misbehave", "refuse");
    BeginGame();
    WaitFor("TimeSyncWindow");
    EndSplash();
    Moment::Frames(150);
});
}  // namespace
