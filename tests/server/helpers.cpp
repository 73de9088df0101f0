// The work of the support team. The game uploads copies of islands, which the team can read (snapshots/). To help a
// player, the team writes a patch for the player's save (support/); the game downloads it.
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "server/server.h"

namespace {
std::string FileFor(const std::string& user) { return "support/" + user + ".json"; }

void GetPatch(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const std::string user = asked.get_param_value("user_id");
    Json patch = server.ReadJson(FileFor(user));
    if (patch.empty()) return GameServer::Result(answer, R"("ok empty")");
    if (!patch.contains("version")) patch["version"] = "*";
    if (Json& island = patch["data"]; LooseJson::Text(patch["method"]) == "full" && island.is_object())
        island = JsonText::Write(island.contains("island") ? island["island"] : island);
    GameServer::Result(answer, JsonText::Write({{"id", user}, {"data", {{"configUpdate", patch}}}}));
}
void ConsumePatch(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const std::string user = asked.get_param_value("client_support_id");
    const auto patch = server.Read(FileFor(user));
    if (!patch) return GameServer::Error(answer, 404, "there is no patch for this player");
    server.Write("support/used/" + user + ".json", *patch);
    std::filesystem::remove(server.Folder() / FileFor(user));
    GameServer::Result(answer, R"("ok")");
}

void KeepSnapshot(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto text = [&](const char* name) { return GameServer::Field(asked, name); };
    if (!server.Knows(text("user_id"), text("user_token"))) return GameServer::Error(answer, 666001, "not signed in");
    const auto island = GameServer::Island(asked);
    if (!island) return GameServer::Error(answer, 400, "not a valid save: " + island.error());
    server.Write("snapshots/" + text("user_id") + "-" + text("system_version") + ".json",
                 JsonText::WriteIndented({{"install", text("install_id")}, {"island", *island}}));
    GameServer::Result(answer, R"("ok")");
}

const GameServer::Answers registered[]{{"POST", "/v3/client-support/get", GetPatch},
                                       {"POST", "/v3/client-support/consume", ConsumePatch},
                                       {"POST", "/v3/snapshot/set", KeepSnapshot}};
}  // namespace
