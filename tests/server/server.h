// A small version of the game's server, for tests and for playing on this machine. It speaks real HTTP. All data is in
// a folder of plain files, which you can edit while the game runs; files/README explains them. `./test --server` starts
// it, and a test can create its own:
//
//     GameServer server(temp.path);
//     server.Write("versions.json", R"({"min_version": "9.0.0", "last_version": "9.0.0"})");
//     server.Write("misbehave", "cut /packages");  // Simulates a fault; files/README lists all of them.
//
// To support another request, register a handler in a .cpp of this folder:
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
    // Called for each request and each error, on any thread.
    using Tell = std::function<void(const std::string& line)>;
    explicit GameServer(std::filesystem::path folder, int port = 0, Tell tell = {});  // Port 0: any free one.
    ~GameServer();
    const std::string& Address() const { return address_; }  // For example "http://127.0.0.1:8100".
    const std::filesystem::path& Folder() const { return folder_; }
    std::vector<httplib::Request> Requests() const;  // All requests received so far.
    int Asked(std::string_view path) const;          // Number of requests for this path.

    // Empty if the file is missing, or if the name leads out of the folder.
    std::optional<std::string> Read(std::string_view name) const;
    void Write(std::string_view name, std::string_view text) const;
    std::int64_t WhenWritten(std::string_view name) const;  // Last change, in Unix seconds.
    // Locks the files for writing by other threads. Keep the lock while you read a file, change it and write it back.
    std::unique_lock<std::recursive_mutex> Hold() const { return std::unique_lock(files_); }
    // True if the file "misbehave" asks for the fault `how` in the request that this thread is answering. `path`: the
    // path of that request. If it is empty, only faults for all paths count.
    static bool Misbehaves(std::string_view how, std::string_view path = {});
    // Returns an empty object if the file is missing. Throws if it doesn't contain a JSON object.
    Json ReadJson(std::string_view name) const;
    // True if `token` is the access token of this player's account.
    bool Knows(const std::string& player, const std::string& token) const;
    // The player who sent the request. Empty if they aren't signed in; `answer` is then the error response.
    std::optional<std::string> Player(const httplib::Request& asked, httplib::Response& answer) const;
    // The value of a field in the form that was sent.
    static std::string Field(const httplib::Request& asked, const std::string& name);
    // Reads the island that the player has sent, or returns an error message.
    static tl::expected<Json, std::string> Island(const httplib::Request& asked);

    using Answer = void (*)(const GameServer& server, const httplib::Request& asked, httplib::Response& answer);
    // Registers a handler. `path` is a regular expression for the whole path; its groups are in asked.matches.
    struct Answers {
        Answers(std::string method, std::string path, Answer answer);
    };
    // Responses in the format of the game's backend: {"result": {"message": JSON}} and {"error": {"code": CODE,
    // "message": TEXT}}.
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
