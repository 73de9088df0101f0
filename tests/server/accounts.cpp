// Handles the accounts of players, and the islands that their devices upload. Each player has two files, which a person
// can read and edit.
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/files.h"
#include "engine/system/json_text.h"
#include "engine/system/zip.h"
#include "server/server.h"

namespace {
// Returns an id that no account has yet. The support team finds players by this id.
std::string NewSupportId(const GameServer& server) {
    std::int64_t last = 1000;
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(server.Folder() / "accounts", none))
        if (const auto account = JsonText::Parse(Files::Read(file).value_or("")))
            last = std::max(last, LooseJson::Long(LooseJson::Member(*account, "supportId")));
    return std::to_string(last + 1);
}

// Signs a player in. A new player gets an account with an access token, which all later requests must send.
void LogIn(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const std::string user = asked.get_param_value("user_id"), file = "accounts/" + user + ".json";
    if (user.empty() || user.find('/') != user.npos)
        return GameServer::Error(answer, 400, "user_id is missing or invalid");
    const auto held = server.Hold();
    Json account = server.ReadJson(file);
    if (!account.contains("backendToken")) {
        account["name"] = asked.get_param_value("name");
        account["backendToken"] = Codecs::NewGuid();
        account["supportId"] = NewSupportId(server);
        server.Write(file, JsonText::WriteIndented(account));
    }
    account.erase("name");
    GameServer::Result(answer, JsonText::Write(account));
}

// Returns a response with the player's island. `copy`: {"install": id of the device that sent the island, "island": the
// whole profile}
Json Copy(const GameServer& server, const std::string& user, const Json& copy, const char* status) {
    std::error_code none;
    const auto written = std::filesystem::last_write_time(server.Folder() / ("islands/" + user + ".json"), none);
    const auto age = std::chrono::duration_cast<std::chrono::seconds>(std::chrono::file_clock::now() - written);
    return {{"status", status},
            {"data", Codecs::ToBase64(Zip::Pack({{"data.json", JsonText::Write(copy.at("island"))}}))},
            {"timestamp", std::to_string(age.count())}};
}
void Get(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto user = server.Player(asked, answer);
    if (!user) return;
    const Json copy = server.ReadJson("islands/" + *user + ".json");
    if (copy.empty()) GameServer::Result(answer, R"({"status": "ok empty"})");
    else if (copy.at("install") == asked.get_param_value("install_id"))
        GameServer::Result(answer, R"({"status": "ok same"})");
    else GameServer::Result(answer, JsonText::Write(Copy(server, *user, copy, "ok available")));
}
void Set(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto user = server.Player(asked, answer);
    if (!user) return;
    const std::string install = GameServer::Field(asked, "install_id"), file = "islands/" + *user + ".json";
    const auto held = server.Hold();
    const Json copy = server.ReadJson(file);
    if (!copy.empty() && copy.at("install") != install && GameServer::Field(asked, "force") != "true")
        return GameServer::Result(answer, JsonText::Write(Copy(server, *user, copy, "conflict")));
    const auto island = GameServer::Island(asked);
    if (!island) return GameServer::Error(answer, 400, "not a valid save: " + island.error());
    server.Write(file, JsonText::WriteIndented({{"install", install}, {"island", *island}}));
    GameServer::Result(answer, copy.empty() ? R"({"status": "ok created"})" : R"({"status": "ok updated"})");
}

const GameServer::Answers registered[]{
    {"POST", "/v3/user/create-or-update", LogIn},
    {"POST", "/v3/user-progress/get", Get},
    {"POST", "/v3/user-progress/set", Set},
};
}  // namespace

bool GameServer::Knows(const std::string& player, const std::string& token) const {
    const Json account = ReadJson("accounts/" + player + ".json");
    return !token.empty() && LooseJson::Text(LooseJson::Member(account, "backendToken")) == token;
}
std::optional<std::string> GameServer::Player(const httplib::Request& asked, httplib::Response& answer) const {
    const std::string player = asked.get_header_value("X-User-Id");
    if (Knows(player, asked.get_header_value("X-User-Token"))) return player;
    Error(answer, 666001, "not signed in");
    return {};
}
tl::expected<Json, std::string> GameServer::Island(const httplib::Request& asked) {
    const auto entries = Zip::Unpack(Field(asked, "raw"));
    return entries && !entries->empty() ? Bson::Read(entries->front().bytes) : tl::unexpected(std::string("empty"));
}
