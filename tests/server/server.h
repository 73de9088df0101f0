// The game's server in small, for this machine only: real HTTP, answered from a folder of plain files that a person
// edits while the game runs (files/README tells them apart). `./test --server` starts it; a test makes one of its own.
//
//     GameServer server(temp.path);
//     server.Write("versions.json", R"({"min_version": "9.0.0", "last_version": "9.0.0"})");
//     server.Write("misbehave", "cut /packages");  // or slow, refuse, nonsense, hour
//
// What a feature asks is one line beside its like, in a .cpp of this folder:
//     static const GameServer::Answers gifts("POST", "/v3/gift/get", [](auto& server, auto& asked, auto& answer)
//     {...});
#pragma once
#include <httplib.h>
#include <atomic>
#include <filesystem>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <tl/expected.hpp>
#include <vector>
#include "engine/base/json_fwd.h"

class GameServer {
public:
    using Tell = std::function<void(const std::string& line)>;                        // of each request; on any thread
    explicit GameServer(std::filesystem::path folder, int port = 0, Tell tell = {});  // 0: any free port
    ~GameServer();
    const std::string& Address() const { return address_; }  // "http://127.0.0.1:8100"
    const std::filesystem::path& Folder() const { return folder_; }
    std::vector<httplib::Request> Requests() const;  // all so far
    int Asked(std::string_view path) const;          // how often

    std::optional<std::string> Read(std::string_view name) const;  // none also for a name that leaves the folder
    void Write(std::string_view name, std::string_view text) const;
    std::int64_t WhenWritten(std::string_view name) const;  // Unix seconds
    // While it is held nobody else writes: for answers that write what they have read.
    std::unique_lock<std::recursive_mutex> Hold() const { return std::unique_lock(files_); }
    static bool Misbehaves(std::string_view how, std::string_view path = {});  // with the request that is answered
    Json ReadJson(std::string_view name) const;  // an object, empty without a file; throws where it holds none
    bool Knows(const std::string& player, const std::string& token) const;  // by the token that her account was given
    // Who asks; or none, and is told so.
    std::optional<std::string> Player(const httplib::Request& asked, httplib::Response& answer) const;
    static tl::expected<Json, std::string> Island(const httplib::Request& asked);  // that she sends

    using Answer = void (*)(const GameServer& server, const httplib::Request& asked, httplib::Response& answer);
    struct Answers {  // `path` is a regular expression for the whole of it; what it catches is in asked.matches
        Answers(std::string method, std::string path, Answer answer);
    };
    // {"result": {"message": JSON}} and {"error": {"code": CODE, "message": TEXT}}: how the game's backend speaks.
    static void Result(httplib::Response& answer, std::string_view json);
    static void Error(httplib::Response& answer, int code, std::string_view text);

private:
    void Serve(Answer how, const httplib::Request& asked, httplib::Response& answer);
    static double SecondsToWait(std::string_view path);
    std::filesystem::path folder_;
    Tell tell_;
    std::string address_;
    httplib::Server wire_;
    mutable std::recursive_mutex files_;
    mutable std::mutex mutex_;
    std::vector<httplib::Request> requests_;
    std::atomic<bool> stop_ = false;
    std::thread thread_;
};
