// A small HTTP server on this machine, for one test. It keeps what it was asked and answers by path.
#pragma once
#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class HttpServer {
public:
    // Gets the whole request; an empty answer keeps the caller waiting.
    using Handler = std::function<std::string(const std::string& request)>;
    explicit HttpServer(Handler handler);
    ~HttpServer();
    std::string Url(const std::string& path) const;
    std::vector<std::string> Requests() const;

    static std::string Answer(int status, const std::string& body, const std::string& headers = {});

private:
    void Loop();
    Handler handler_;
    int socket_ = -1, port_ = 0;
    mutable std::mutex mutex_;
    std::vector<std::string> requests_;
    std::vector<int> kept_;  // connections without an answer
    std::atomic<bool> stop_ = false;
    std::thread thread_;
};
