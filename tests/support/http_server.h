// A small HTTP server for one test. It records all requests, and a function of the test returns the responses.
#pragma once
#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class HttpServer {
public:
    // Gets the whole request, and returns the whole response (see Answer). Empty: the client never gets a response.
    // Called on the server's own thread.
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
    std::vector<int> kept_;  // Open connections that got no response.
    std::atomic<bool> stop_ = false;
    std::thread thread_;
};
