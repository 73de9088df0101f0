// Serves promo codes, asset bundles to download, and the web pages that the settings open.
#include <map>
#include "engine/system/codecs.h"
#include "engine/system/files.h"
#include "engine/system/zip.h"
#include "server/server.h"

namespace {
// Checks the signature of a request for a promo code. The signed text contains the path in the encoding of web forms.
bool IsSigned(const GameServer& server, const httplib::Request& asked, const std::string& path) {
    const std::string id = asked.get_header_value("X-REQUEST-ID"), time = asked.get_header_value("X-REQUEST-TS");
    const std::string key = server.Read("promo/key").value_or("");
    return asked.get_header_value("X-SIGNATURE") == Codecs::Sha256(id + "GET" + Codecs::UrlEncode(path) + time + key);
}
void PromoCode(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const std::string code = asked.matches[2], player = asked.matches[3],
                      number = asked.get_header_value("X-REQUEST-ID");
    const std::string path =
        "/redemption/v1/gameTokens/" + asked.matches[1].str() + "/promotions/" + code + "/users/" + player;
    const auto refuse = [&](int status, const char* why) {
        answer.status = status;
        answer.set_content(why, "text/plain");
    };
    if (!IsSigned(server, asked, path)) return refuse(403, "not signed");
    const auto promo = server.Read("promo/" + code + ".json");
    if (!promo) return refuse(404, "no such code");
    // The file contains the reason why the code is refused.
    if (!promo->starts_with('{')) return refuse(422, promo->c_str());
    static std::mutex mutex;
    // The id of the first request, by server, code and player. Not saved.
    static std::map<std::string, std::string> taken;
    const std::lock_guard lock(mutex);
    const auto [given, is_new] = taken.emplace(server.Address() + ' ' + code + ' ' + player, number);
    if (!is_new && given->second != number) return refuse(422, "USERLIMIT");
    if (!is_new && server.Misbehaves("once")) return refuse(409, "this request id was already used");
    // The same response if the game repeats its request: the first response may have been lost.
    answer.set_content(*promo, "application/json");
}

// Sends the folder bundles/NAME as an archive. It must have the same bytes each time, since the game checks its MD5.
void Bundle(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    namespace fs = std::filesystem;
    const fs::path folder = server.Folder() / "bundles" / asked.matches[1].str();
    std::vector<Zip::Entry> entries;
    std::error_code none;
    for (const auto& file : fs::recursive_directory_iterator(folder, none))
        if (file.is_regular_file())
            entries.push_back({fs::relative(file.path(), folder).string(), Files::Read(file.path()).value_or("")});
    std::ranges::sort(entries, {}, &Zip::Entry::name);
    if (entries.empty()) answer.status = 404;
    else answer.set_content(Zip::Pack(entries, 0), "application/zip");
}

void Page(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const std::string name = asked.matches[1];
    answer.set_content(server.Read(name + ".html").value_or("<h1>" + name + "</h1>"), "text/html");
}

const GameServer::Answers registered[]{
    {"GET", "/redemption/v1/gameTokens/([^/]*)/promotions/([^/]+)/users/([^/]+)", PromoCode},
    {"GET", R"(/bundles/(\w+)\.zip)", Bundle},
    {"GET", "/(terms|privacy|help)", Page},
};
}  // namespace
