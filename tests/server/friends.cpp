// Players' friends, as Facebook would tell them, and what they give each other: a file for each gift.
#include <set>
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "server/server.h"

namespace {
std::set<std::string> Names(const GameServer& server, const char* folder) {
    std::set<std::string> names;
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(server.Folder() / folder, none))
        if (file.path().extension() == ".json") names.insert(file.path().stem());
    return names;
}
std::string TextOf(const Json& object, const char* name) { return Loose::Text(Loose::Member(object, name)); }

Json Face(const GameServer& server, const std::string& name) {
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
    answer.set_content(JsonText::Write(Face(server, Asker(asked))), "application/json");
}
// Everybody who plays here, and whoever gave her something; a few on a page.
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
            page["paging"] = {{"next", server.Address() + "/facebook/me/friends?after=" + Codecs::ToForm(last)}};
            break;
        }
        page["data"].push_back(Face(server, name));
    }
    answer.set_content(JsonText::Write(page), "application/json");
}

// The names of files may be anything, the numbers of gifts not.
std::string Number(const std::string& gift) {
    return std::to_string(std::stoul(Codecs::Md5(gift).substr(0, 7), nullptr, 16) + 1);
}
bool IsWaiting(const Json& gift) { return !Loose::Truth(Loose::Member(gift, "taken")); }
bool Take(const GameServer& server, const std::string& player, const std::string& number) {
    for (const auto& name : Names(server, "gifts")) {
        Json gift = server.ReadJson("gifts/" + name + ".json");
        if (Number(name) != number || TextOf(gift, "to") != player || !IsWaiting(gift)) continue;
        gift["taken"] = true;
        server.Write("gifts/" + name + ".json", JsonText::WriteIndented(gift));
        return true;
    }
    return false;
}

void Get(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto player = server.Player(asked, answer);
    if (!player) return;
    Json gifts = Json::array();
    for (const auto& name : Names(server, "gifts")) {
        const Json gift = server.ReadJson("gifts/" + name + ".json");
        if (TextOf(gift, "to") != *player || !IsWaiting(gift)) continue;
        gifts.push_back({{"id", Number(name)},
                         {"facebook_id_from", TextOf(gift, "from")},
                         {"item_type", TextOf(gift, "item")},
                         {"amount", std::max<std::int64_t>(Loose::Long(Loose::Member(gift, "amount")), 1)},
                         {"is_request", Loose::Truth(Loose::Member(gift, "asks")) ? 1 : 0},
                         {"is_can_back", Loose::Truth(Loose::Member(gift, "back")) ? 1 : 0},
                         {"is_used", 0}});
    }
    GameServer::Result(answer, JsonText::Write(gifts));
}
void Consume(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto player = server.Player(asked, answer);
    if (!player) return;
    const bool taken = Take(server, *player, asked.get_param_value("ids"));
    GameServer::Result(answer, JsonText::Write({{"status", "ok"},
                                                {"message", {{"consumed", taken ? 1 : 0}, {"items", Json::array()}}}}));
}
// A request is answered once.
void Send(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto player = server.Player(asked, answer);
    const auto gifts = JsonText::Parse(asked.get_param_value("payload"));
    if (!player) return;
    if (!gifts || !gifts->is_array()) return GameServer::Error(answer, 400, "no gifts");
    Json results = Json::array();
    for (const auto& gift : *gifts) {
        const std::string request = TextOf(gift, "request_id");
        const bool late = !request.empty() && !Take(server, *player, request);
        if (!late)
            server.Write("gifts/" + Codecs::NewGuid() + ".json",
                         JsonText::WriteIndented({{"from", *player},
                                                  {"to", TextOf(gift, "social_id_to")},
                                                  {"item", TextOf(gift, "item_type")},
                                                  {"amount", Loose::Long(Loose::Member(gift, "amount"))},
                                                  {"back", Loose::Truth(Loose::Member(gift, "is_can_back"))}}));
        results.push_back({{"value", {{"result", late ? "ok cooldown" : "ok created"}}}});
    }
    GameServer::Result(answer, JsonText::Write(results));
}
void Validate(const GameServer&, const httplib::Request&, httplib::Response& answer) {
    GameServer::Result(answer, R"({"status": "ok"})");
}

const GameServer::Answers answers[]{{"GET", "/facebook/me", Me},
                                    {"GET", "/facebook/me/friends", Friends},
                                    {"POST", "/v3/user/validate-friends", Validate},
                                    {"POST", "/v3/gift/get", Get},
                                    {"POST", "/v3/gift/consume", Consume},
                                    {"POST", "/v3/gift/send", Send}};
}  // namespace
