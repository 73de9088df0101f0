#include "support/http_server.h"
#include <netinet/in.h>
#include <poll.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>
#include <stdexcept>

namespace {
// Reads until the body is as long as Content-Length says.
std::string ReadRequest(int connection) {
    std::string request;
    for (char part[65536];;) {
        const auto head = request.find("\r\n\r\n");
        if (head != request.npos) {
            std::size_t length = 0;
            for (std::size_t at = 0; at < head; at = request.find("\r\n", at) + 2)
                if (strncasecmp(request.c_str() + at, "content-length:", 15) == 0)
                    length = std::stoul(request.substr(at + 15));
            if (request.size() >= head + 4 + length) return request;
        }
        const ssize_t n = recv(connection, part, sizeof part, 0);
        if (n <= 0) return request;
        request.append(part, static_cast<std::size_t>(n));
    }
}
}  // namespace

HttpServer::HttpServer(Handler handler) : handler_(std::move(handler)) {
    socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in at{};
    at.sin_family = AF_INET;
    at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof at;
    auto* address = reinterpret_cast<sockaddr*>(&at);
    if (bind(socket_, address, size) != 0 || listen(socket_, 16) != 0 || getsockname(socket_, address, &size) != 0)
        throw std::runtime_error("the test's HTTP server can't open a port");
    port_ = ntohs(at.sin_port);
    thread_ = std::thread([this] { Loop(); });
}

HttpServer::~HttpServer() {
    stop_ = true;
    thread_.join();
    for (const int connection : kept_) close(connection);
    close(socket_);
}

void HttpServer::Loop() {
    while (!stop_) {
        pollfd wait{socket_, POLLIN, 0};
        if (poll(&wait, 1, 10) <= 0) continue;
        const int connection = accept(socket_, nullptr, nullptr);
        if (connection < 0) continue;
        std::string request = ReadRequest(connection);
        const std::string answer = handler_(request);
        {
            const std::lock_guard lock(mutex_);
            requests_.push_back(std::move(request));
        }
        if (answer.empty()) {
            kept_.push_back(connection);
            continue;
        }
        for (std::size_t at = 0; at < answer.size();) {
            const ssize_t n = send(connection, answer.data() + at, answer.size() - at, MSG_NOSIGNAL);
            if (n <= 0) break;
            at += static_cast<std::size_t>(n);
        }
        close(connection);
    }
}

std::string HttpServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(port_) + path;
}

std::vector<std::string> HttpServer::Requests() const {
    const std::lock_guard lock(mutex_);
    return requests_;
}

std::string HttpServer::Answer(int status, const std::string& body, const std::string& headers) {
    return "HTTP/1.1 " + std::to_string(status) +
           " X\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" +
           body;
}
