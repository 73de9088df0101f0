// Handles requests that the game sends while it runs: server time, event schedule, supported versions and content
// packages.
#include <algorithm>
#include <sstream>
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/files.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "engine/system/time.h"
#include "engine/system/zip.h"
#include "server/server.h"

namespace {
void TellTime(const GameServer& server, const httplib::Request&, httplib::Response& answer) {
    const auto fixed = DateTime::Parse(server.Read("time").value_or(""), DateTime::Zone::Utc);
    const DateTime now = fixed.value_or(DateTime::OfUnix(std::time(nullptr)));
    const auto wrong = TimeSpan::Of(server.Misbehaves("hour") ? 3600 : 0);
    GameServer::Result(answer, '"' + (now + wrong).Iso() + '"');
}

// Converts "+2d" or "-3h" into a date, counted from the moment when the file was written. Any other text is returned
// unchanged.
std::string Moment(const std::string& text, std::int64_t written) {
    if (text.size() < 3 || !std::strchr("+-", text[0])) return text;
    const auto number = ReadInt(text.substr(1, text.size() - 2));
    const int unit = text.back() == 'd' ? 86'400 : text.back() == 'h' ? 3600 : text.back() == 'm' ? 60 : 0;
    if (!number || unit == 0) return text;
    return DateTime::OfUnix(written + std::int64_t{text[0] == '-' ? -1 : 1} * *number * unit).Iso();
}
void Events(const GameServer& server, const httplib::Request&, httplib::Response& answer) {
    auto events = JsonText::Parse(server.Read("events.json").value_or("[]"));
    if (!events) throw std::runtime_error("events.json: " + events.error());
    const std::int64_t written = server.WhenWritten("events.json");
    for (auto& event : *events)
        for (auto name : {"start", "end"})
            if (event.is_object() && event.contains(name) && event[name].is_string())
                event[name] = Moment(event[name].get<std::string>(), written);
    GameServer::Result(answer, JsonText::Write(*events));
}

void Versions(const GameServer& server, const httplib::Request&, httplib::Response& answer) {
    GameServer::Result(answer, server.Read("versions.json").value_or("{}"));
}

// Each folder packages/NUMBER is a content package with all files in the folder. The file "versions" isn't part of it:
// it may contain the first and the last version of the game that can use the package. The archive must have the same
// bytes each time, since the game checks its MD5.
std::string Package(const std::filesystem::path& folder) {
    std::vector<Zip::Entry> entries;
    for (auto& file : std::filesystem::directory_iterator(folder))
        if (file.is_regular_file() && file.path().filename() != "versions")
            entries.push_back({file.path().filename().string() + ".json", Files::Read(file.path()).value_or("")});
    std::ranges::sort(entries, {}, &Zip::Entry::name);
    return Zip::Pack(entries, 0);
}
void Packages(const GameServer& server, const httplib::Request&, httplib::Response& answer) {
    std::map<int, std::filesystem::path> folders;
    std::error_code none;
    for (auto& one : std::filesystem::directory_iterator(server.Folder() / "packages", none))
        if (const auto id = ReadInt(one.path().filename().string()); id && one.is_directory())
            folders[*id] = one.path();
    Json list = Json::array();
    for (auto& [id, folder] : folders) {
        std::string first = "0.0.0", last = "999.0.0";
        std::istringstream(Files::Read(folder / "versions").value_or("")) >> first >> last;
        list.push_back({{"id", id},
                        {"version_from", first},
                        {"version_to", last},
                        {"url", server.Address() + "/packages/" + std::to_string(id) + ".zip"},
                        {"crc", Codecs::Md5(Package(folder))}});
    }
    GameServer::Result(answer, JsonText::Write(list));
}
void PackageFile(const GameServer& server, const httplib::Request& asked, httplib::Response& answer) {
    const auto folder = server.Folder() / "packages" / asked.matches[1].str();
    if (std::filesystem::is_directory(folder)) answer.set_content(Package(folder), "application/zip");
    else answer.status = 404;
}

// Appends the text to the file "log".
void Log(const GameServer& server, const httplib::Request& asked, httplib::Response&) {
    server.Write("log", server.Read("log").value_or("") + asked.body + "\n");
}
void Measurements(const GameServer& server, const httplib::Request& asked, httplib::Response&) {
    server.Write("measurements", server.Read("measurements").value_or("") + asked.body + "\n");
}
void Welcome(const GameServer&, const httplib::Request&, httplib::Response& answer) {
    answer.set_content("ok - a small server", "text/plain");
}
void Store(const GameServer&, const httplib::Request&, httplib::Response& answer) {
    answer.set_content("<title>Candlewren</title><h1>Here the new Candlewren would be.</h1>", "text/html");
}

const GameServer::Answers registered[]{
    {"GET", "/", Welcome},
    {"GET", "/store", Store},
    {"POST", "/log", Log},
    {"POST", "/v1/record", Measurements},
    {"GET", "/time", TellTime},
    {"GET", "/Hollowmere/time", TellTime},
    {"POST", "/v3/game-event/get", Events},
    {"POST", "/v3/forced-update/get", Versions},
    {"POST", "/v3/client-update/get", Packages},
    {"GET", R"(/packages/(\d+)\.zip)", PackageFile},
};
}  // namespace
