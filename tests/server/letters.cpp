// Sends the letters in the folder letters/ to all players. A letter that a player has used isn't sent to them again.
#include <algorithm>
#include <sstream>
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/files.h"
#include "engine/system/json_text.h"
#include "server/server.h"

namespace {
std::string UsedBy(const std::string& player) { return "letters/used/" + Codecs::UrlEncode(player) + ".txt"; }
bool IsUsed(const GameServer& server, const std::string& player, const std::string& id) {
    std::istringstream used(server.Read(UsedBy(player)).value_or(""));
    for (std::string line; std::getline(used, line);)
        if (line == id) return true;
    return false;
}

// Converts a letter into the format of the publisher's inbox service.
Json LetterResponse(const GameServer& server, const std::string& id, const Json& letter) {
    if (letter.contains("messageActions")) return letter;  // Already in that format.
    const auto text = [&](const char* name) { return LooseJson::Text(LooseJson::Member(letter, name)); };
    std::string picture = text("picture");
    if (picture.ends_with(".png") && !picture.starts_with("http"))
        picture = server.Address() + "/letters/pictures/" + picture;
    Json open{{"allowNonLocalized", true}, {"senderIco", text("from")}, {"image", picture}};
    Json actions = Json::array();
    actions.push_back({{"id", "seen"}, {"type", "IMPRESSION"}});
    std::int64_t days = 365;
    if (letter.contains("days")) {
        days = LooseJson::Long(letter["days"]);
        open["timer"] = true;
    }
    actions.push_back({{"id", "open"}, {"type", "OPEN"}, {"customPayload", open}});
    if (letter.contains("reward"))
        actions.push_back({{"id", "use"},
                           {"type", "PROCESS_PAYLOAD"},
                           {"customPayload", {{"type", "gift"}, {"reward", letter["reward"]}}}});
    else if (letter.contains("link")) {
        Json pages;  // The game opens a link only if there is one for the player's language.
        for (const char* language : {"en", "de", "es", "fr", "pt", "it", "ru", "ja", "tr", "ko", "nl", "zh", "sv"})
            pages[language] = {{"play", text("link")}};
        actions.push_back({{"id", "use"}, {"type", "OPEN_EXTERNAL_URL"}, {"triggerURL", pages}});
    }
    return {{"id", id},
            {"endTimestamp", (server.WhenWritten("letters/" + id + ".json") + days * 86'400) * 1000},
            {"messageActions", actions},
            {"messageContents",
             {{{"languageCode", "en"},
               {"header", text("title")},
               {"body", text("text")},
               {"messagePayload", {{"action", {{"data", text("button")}}}}}}}}};
}

void Picture(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto picture = server.Read("letters/" + asked.matches[1].str());
    if (picture) answer.set_content(*picture, "image/png");
    else answer.status = 404;
}
void Letters(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    std::vector<std::filesystem::path> files;
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(server.Folder() / "letters", none))
        if (file.path().extension() == ".json") files.push_back(file.path());
    std::ranges::sort(files);
    Json letters = Json::array();
    for (const auto& file : files) {
        const std::string id = file.stem().string();
        const auto letter = JsonText::Parse(Files::Read(file).value_or(""));
        // The file has errors or is half written. The game skips letters that have only an id.
        if (!letter || !letter->is_object()) letters.push_back({{"id", id}});
        else if (!IsUsed(server, asked.matches[1], id)) letters.push_back(LetterResponse(server, id, *letter));
    }
    answer.set_content(JsonText::Write(letters), "application/json");
}

void Report(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    const auto letter = JsonText::Parse(asked.get_param_value("message"));
    const std::string player = asked.matches[1], id = letter ? LooseJson::Text(LooseJson::Member(*letter, "id")) : "";
    if (id.empty()) answer.status = 400;
    else if (asked.get_param_value("action") == "use" && !IsUsed(server, player, id))
        server.Write(UsedBy(player), server.Read(UsedBy(player)).value_or("") + id + "\n");
}

const GameServer::Answers registered[]{{"GET", R"(/letters/pictures/([\w-]+\.png))", Picture},
                                       {"GET", "/letters/([^/]+)", Letters},
                                       {"POST", "/letters/([^/]+)", Report}};
}  // namespace
