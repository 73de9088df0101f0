#include "server/server.h"
#include <algorithm>
#include <sstream>
#include "engine/base/json.h"
#include "engine/system/files.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"

namespace {
struct Route {
    std::string method, path;
    GameServer::Answer answer;
};
std::vector<Route>& Routes() {
    static std::vector<Route> all;
    return all;
}

// A line of the file "misbehave": HOW [SECONDS] [PATH]. Applies to all requests whose path begins with PATH.
struct Misbehaviour {
    std::string how, path;
    double seconds = 0;
};
// The faults for the request that this thread is answering. Read when the request arrives: a test may change the file
// before the response is sent.
thread_local std::vector<Misbehaviour> misbehaviours;
std::vector<Misbehaviour> ReadMisbehaviours(const GameServer& server) {
    std::vector<Misbehaviour> all;
    std::istringstream lines(server.Read("misbehave").value_or(""));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        Misbehaviour one;
        if (!(words >> one.how) || one.how.starts_with('#')) continue;
        for (std::string word; words >> word;)
            if (word.starts_with('/')) one.path = word;
            else one.seconds = ReadDouble(word).value_or(0);
        all.push_back(std::move(one));
    }
    return all;
}

// A template, because only one of these branches compiles: version 0.23 of cpp-httplib has replaced the function.
template <class Request>
std::string FieldOf(const Request& asked, const std::string& name) {
    if constexpr (requires { asked.form; })
        return asked.form.has_file(name) ? asked.form.get_file(name).content : asked.form.get_field(name);
    else return asked.get_file_value(name).content;
}
}  // namespace

std::string GameServer::Field(const httplib::Request& asked, const std::string& name) { return FieldOf(asked, name); }

GameServer::Answers::Answers(std::string method, std::string path, Answer answer) {
    Routes().push_back({std::move(method), std::move(path), answer});
}

GameServer::GameServer(std::filesystem::path folder, int port, Tell tell)
    : folder_(std::move(folder)), tell_(std::move(tell)) {
    std::filesystem::create_directories(folder_);
    const auto add = [this](const std::string& method, const std::string& path, Answer answer) {
        const auto serve = [this, answer](const auto& asked, auto& answered) { Serve(answer, asked, answered); };
        method == "POST" ? wire_.Post(path, serve) : wire_.Get(path, serve);
    };
    // Otherwise the destructor would wait for idle connections.
    wire_.set_keep_alive_max_count(1);
    for (auto& route : Routes()) add(route.method, route.path, route.answer);
    for (auto method : {"GET", "POST"}) add(method, ".*", [](auto&, auto&, auto& answer) { answer.status = 404; });
    wire_.set_socket_options([](socket_t socket) {  // By default, a second server could use the same port.
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    if (port == 0) port = wire_.bind_to_any_port("127.0.0.1");
    else if (!wire_.bind_to_port("127.0.0.1", port)) port = -1;
    if (port < 0) throw std::runtime_error("can't start the server: the port is already in use");
    address_ = "http://127.0.0.1:" + std::to_string(port);
    thread_ = std::thread([this] { wire_.listen_after_bind(); });
    while (!wire_.is_running()) std::this_thread::yield();  // Before that, stop() has no effect.
}

GameServer::~GameServer() {
    stop_ = true;
    wire_.stop();
    thread_.join();
}

void GameServer::Serve(Answer how, const httplib::Request& asked, httplib::Response& answer) {
    if (tell_) tell_(asked.method + " " + asked.path);
    // The file must be read before the request is added to requests_: a test may change the file as soon as it sees the
    // request there.
    misbehaviours = ReadMisbehaviours(*this);
    {
        const std::lock_guard lock(mutex_);
        requests_.push_back(asked);
    }
    const auto until = std::chrono::steady_clock::now() + std::chrono::duration<double>(SecondsToWait(asked.path));
    while (!stop_ && std::chrono::steady_clock::now() < until)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    answer.status = 200;
    if (Misbehaves("refuse", asked.path)) {
        answer.status = 403;
        return Error(answer, 403, "refused");
    }
    try {
        how(*this, asked, answer);
    } catch (const std::exception& wrong) {
        // For example, one of the files contains a mistake. The file stays as it is.
        if (tell_) tell_(wrong.what());
        answer.status = 500;
        return Error(answer, 500, wrong.what());
    }
    if (Misbehaves("nonsense", asked.path))
        answer.set_content("<html>Please sign in to the hotel's network", "text/html");
    const bool stalls = Misbehaves("stall", asked.path);
    if (stalls || Misbehaves("cut", asked.path)) {
        const std::string whole = std::exchange(answer.body, {});
        answer.set_content_provider(whole.size() + 1, "application/octet-stream",
                                    [this, stalls, whole](std::size_t, std::size_t, httplib::DataSink& sink) {
                                        sink.write(whole.data(), whole.size() / 2);
                                        while (stalls && !stop_ && sink.is_writable())
                                            std::this_thread::sleep_for(std::chrono::milliseconds(5));
                                        return false;
                                    });
    }
}

std::vector<httplib::Request> GameServer::Requests() const {
    const std::lock_guard lock(mutex_);
    return requests_;
}
int GameServer::Asked(std::string_view path) const {
    const std::lock_guard lock(mutex_);
    return static_cast<int>(std::ranges::count(requests_, path, &httplib::Request::path));
}

std::optional<std::string> GameServer::Read(std::string_view name) const {
    const auto path = Files::Below(folder_, name);
    return path ? Files::Read(*path) : std::nullopt;
}
Json GameServer::ReadJson(std::string_view name) const {
    const auto text = Read(name);
    if (!text) return Json::object();
    const auto json = JsonText::Parse(*text);
    if (json && json->is_object()) return *json;
    throw std::runtime_error(std::string(name) + ": " + (json ? "not an object" : json.error()));
}
void GameServer::Write(std::string_view name, std::string_view text) const {
    const auto path = Files::Below(folder_, name);
    if (!path) throw std::runtime_error("this path is outside the server's folder: " + std::string(name));
    const auto held = Hold();
    std::filesystem::create_directories(path->parent_path());
    if (const auto done = Files::Write(*path, text); !done) throw std::runtime_error(done.error());
}
std::int64_t GameServer::WhenWritten(std::string_view name) const {
    std::error_code none;
    const auto written = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(folder_ / name, none));
    return std::chrono::duration_cast<std::chrono::seconds>(written.time_since_epoch()).count();
}

bool GameServer::Misbehaves(std::string_view how, std::string_view path) {
    return std::ranges::any_of(misbehaviours, [&](auto& one) { return one.how == how && path.starts_with(one.path); });
}
double GameServer::SecondsToWait(std::string_view path) {
    double seconds = 0;
    for (auto& one : misbehaviours)
        if (one.how == "slow" && path.starts_with(one.path)) seconds = std::max(seconds, one.seconds);
    return seconds;
}

void GameServer::Result(httplib::Response& answer, std::string_view json) {
    answer.set_content(R"({"result": {"message": )" + std::string(json) + "}}", "application/json");
}
void GameServer::Error(httplib::Response& answer, int code, std::string_view text) {
    const Json error{{"error", {{"code", code}, {"message", std::string(text)}}}};
    answer.set_content(JsonText::Write(error), "application/json");
}
