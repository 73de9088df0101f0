// Handles requests about friends on Facebook and posts there, gifts and wishes between players, and the levels that
// players have reached. Each of these has a folder with JSON files.
#include <set>
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "server/server.h"

namespace {
std::set<std::string> Names(const GameServer& server, const char* folder) {
    std::set<std::string> names;
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(server.Folder() / folder, none))
        if (file.path().extension() == ".json") names.insert(file.path().stem());
    return names;
}
std::string TextOf(const Json& object, const char* name) { return LooseJson::Text(LooseJson::Member(object, name)); }

Json FaceOf(const GameServer& server, const std::string& name) {
    const std::string picture = TextOf(server.ReadJson("accounts/" + name + ".json"), "picture");
    return {{"id", name},
            {"name", name},
            {"first_name", name},
            {"picture", {{"data", {{"url", picture}, {"is_silhouette", picture.empty()}}}}}};
}
std::string Asker(const httplib::Request& asked) {
    const std::string token = asked.get_header_value("Authorization");
    return token.starts_with("Bearer ") ? token.substr(7) : "";
}
void Me(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    answer.set_content(JsonText::Write(FaceOf(server, Asker(asked))), "application/json");
}
// Returns all other players who have an account or have sent a gift, in pages of three.
void Friends(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    constexpr std::size_t kPage = 3;
    auto names = Names(server, "accounts");
    for (const auto& gift : Names(server, "gifts"))
        names.insert(TextOf(server.ReadJson("gifts/" + gift + ".json"), "from"));
    names.erase(Asker(asked));
    names.erase(names.begin(), names.upper_bound(asked.get_param_value("after")));
    Json page{{"data", Json::array()}};
    for (const auto& name : names) {
        if (page["data"].size() == kPage) {
            const std::string last = TextOf(page["data"].back(), "id");
            page["paging"] = {{"next", server.Address() + "/facebook/me/friends?after=" + Codecs::UrlEncode(last)}};
            break;
        }
        page["data"].push_back(FaceOf(server, name));
    }
    answer.set_content(JsonText::Write(page), "application/json");
}

void Post(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    auto post = JsonText::Parse(asked.body);
    if (!post || !post->is_object()) {
        answer.status = 400;
        return answer.set_content(R"({"error": {"message": "the post isn't an object", "code": 1}})",
                                  "application/json");
    }
    const std::string id = Codecs::NewGuid();
    (*post)["from"] = Asker(asked);
    server.Write("posts/" + id + ".json", JsonText::WriteIndented(*post));
    Json posted{{"id", id}};
    if (TextOf(*post, "posttype") == "apprequest")
        posted = {{"request", id}, {"to", post->value("apprequesttoids", Json::array())}};
    answer.set_content(JsonText::Write(posted), "application/json");
}

// The game needs a number as the id of a gift, but gifts are files with any name. So the number is a hash of the name.
std::string Number(const std::string& gift) {
    return std::to_string(std::stoul(Codecs::Md5(gift).substr(0, 7), nullptr, 16) + 1);
}
bool IsWaiting(const Json& gift) { return !LooseJson::Truth(LooseJson::Member(gift, "taken")); }
Json GiftResponse(const std::string& name, const Json& gift) {
    return {{"id", Number(name)},
            {"facebook_id_from", TextOf(gift, "from")},
            {"item_type", TextOf(gift, "item")},
            {"amount", std::max<std::int64_t>(LooseJson::Long(LooseJson::Member(gift, "amount")), 1)},
            {"is_request", LooseJson::Truth(LooseJson::Member(gift, "asks")) ? 1 : 0},
            {"is_can_back", LooseJson::Truth(LooseJson::Member(gift, "back")) ? 1 : 0},
            {"is_used", IsWaiting(gift) ? 0 : 1}};
}
// Marks a gift as taken. Null if no such gift is waiting for this player.
Json Take(const GameServer& server, const std::string& player, std::string_view number) {
    for (const auto& name : Names(server, "gifts")) {
        Json gift = server.ReadJson("gifts/" + name + ".json");
        if (Number(name) != number || TextOf(gift, "to") != player || !IsWaiting(gift)) continue;
        gift["taken"] = true;
        server.Write("gifts/" + name + ".json", JsonText::WriteIndented(gift));
        return GiftResponse(name, gift);
    }
    return {};
}

void GetGifts(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto player = server.Player(asked, answer);
    if (!player) return;
    Json gifts = Json::array();
    for (const auto& name : Names(server, "gifts")) {
        const Json gift = server.ReadJson("gifts/" + name + ".json");
        if (TextOf(gift, "to") == *player) gifts.push_back(GiftResponse(name, gift));
    }
    GameServer::Result(answer, JsonText::Write(gifts));
}
void ConsumeGifts(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto player = server.Player(asked, answer);
    if (!player) return;
    const std::string ids = asked.get_param_value("ids");
    Json taken = Json::array();
    for (const auto id : Split(ids, ',', Empty::Drop))
        if (Json gift = Take(server, *player, id); !gift.is_null()) taken.push_back(std::move(gift));
    GameServer::Result(
        answer, JsonText::Write({{"status", "ok"}, {"message", {{"consumed", taken.size()}, {"items", taken}}}}));
}
// Sends gifts and wishes. A wish can be granted only once. The game sends a long list as the body of the request, and a
// short one as the parameter "payload".
void Send(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto player = server.Player(asked, answer);
    const auto gifts = JsonText::Parse(asked.has_param("payload") ? asked.get_param_value("payload")
                                                                  : GameServer::Field(asked, "body"));
    if (!player) return;
    if (!gifts || !gifts->is_array()) return GameServer::Error(answer, 400, "the gifts aren't a list");
    Json results = Json::array();
    for (const auto& gift : *gifts) {
        const std::string request = TextOf(gift, "request_id");
        const bool late = !request.empty() && Take(server, *player, request).is_null();
        if (!late)
            server.Write("gifts/" + Codecs::NewGuid() + ".json",
                         JsonText::WriteIndented({{"from", *player},
                                                  {"to", TextOf(gift, "social_id_to")},
                                                  {"item", TextOf(gift, "item_type")},
                                                  {"amount", LooseJson::Long(LooseJson::Member(gift, "amount"))},
                                                  {"asks", LooseJson::Truth(LooseJson::Member(gift, "is_request"))},
                                                  {"back", LooseJson::Truth(LooseJson::Member(gift, "is_can_back"))}}));
        results.push_back({{"value",
                            {{"social_id_to", TextOf(gift, "social_id_to")},
                             {"item_type", TextOf(gift, "item_type")},
                             {"is_request", LooseJson::Truth(LooseJson::Member(gift, "is_request")) ? 1 : 0},
                             {"is_can_back", LooseJson::Truth(LooseJson::Member(gift, "is_can_back")) ? 1 : 0},
                             {"result", late ? "ok cooldown" : "ok created"}}}});
    }
    GameServer::Result(answer, JsonText::Write(results));
}

// Saves the level that the player has reached in a world. {"1": "12"}: level 12 in world 1.
void SetPosition(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto player = server.Player(asked, answer);
    if (!player) return;
    const std::string file = "positions/" + *player + ".json", world = asked.get_param_value("world");
    Json levels = server.ReadJson(file);
    const bool is_new = !levels.contains(world);
    levels[world] = asked.get_param_value("level");
    server.Write(file, JsonText::WriteIndented(levels));
    GameServer::Result(answer, is_new ? R"({"status": "ok created"})" : R"({"status": "ok updated"})");
}
void GetPositions(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    if (!server.Player(asked, answer)) return;
    const std::string friends = asked.get_param_value("friends_ids"), world = asked.get_param_value("world");
    Json positions = Json::array();
    for (const auto one : Split(friends, ',', Empty::Drop)) {
        const Json levels = server.ReadJson("positions/" + std::string(one) + ".json");
        if (levels.contains(world))
            positions.push_back(
                {{"facebook_id", std::string(one)}, {"level", levels[world]}, {"world", ReadInt(world).value_or(0)}});
    }
    GameServer::Result(answer, JsonText::Write(positions));
}
void Validate(const GameServer&, const httplib::Request&, httplib::Response& answer) {
    GameServer::Result(answer, R"({"status": "ok"})");
}

const GameServer::Answers registered[]{{"GET", "/facebook/me", Me},
                                       {"GET", "/facebook/me/friends", Friends},
                                       {"POST", "/facebook/me/posts", Post},
                                       {"POST", "/v3/user/validate-friends", Validate},
                                       {"POST", "/v3/user-position/get", GetPositions},
                                       {"POST", "/v3/user-position/set", SetPosition},
                                       {"POST", "/v3/gift/get", GetGifts},
                                       {"POST", "/v3/gift/consume", ConsumeGifts},
                                       {"POST", "/v3/gift/send", Send}};
}  // namespace
