// HTTP requests, sent on another thread. Many requests can run at the same time. The callback of each request is called
// exactly once: on the main thread, in a later frame, never inside Send() or Abort(). Only http and https addresses are
// allowed, and certificates are checked.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/base/later.h"

// HTTP headers by name. Upper and lower case count as equal in names. A header with a null or empty value isn't sent.
// Has() still returns true for such a header, so that AddMissing() doesn't add a default value.
class HttpHeaders {
public:
    using Value = std::optional<std::string>;
    HttpHeaders() = default;
    HttpHeaders(std::initializer_list<std::pair<std::string, Value>> all) {
        for (const auto& [n, v] : all) Set(n, v);
    }
    void Set(std::string_view name, Value value);
    void AddMissing(std::string_view name, Value value) {
        if (!Has(name)) Set(name, std::move(value));
    }
    bool Has(std::string_view name) const { return Find(name) != nullptr; }
    std::string Get(std::string_view name) const;  // Empty if there is no such header.
    auto begin() const { return all_.begin(); }
    auto end() const { return all_.end(); }
    bool empty() const { return all_.empty(); }

private:
    const Value* Find(std::string_view name) const;
    std::vector<std::pair<std::string, Value>> all_;
};

struct HttpRequest {
    std::string url{};
    std::string method = "GET";  // GET and HEAD send no body.
    HttpHeaders headers{};

    // The body of the request is `form` if set, else `body`. Form fields with a null value are left out. The form is
    // URL-encoded, but sent as multipart/form-data if `multipart` is true or any field has `bytes` set.
    struct Field {
        std::string name;
        std::optional<std::string> value;
        bool bytes = false;
    };
    std::optional<std::vector<Field>> form{};
    bool multipart = false;
    std::string body{};

    bool follows = true;  // Follows redirects. False: returns the redirect as the response.
    // Timeout for the whole request, in seconds. 0 or less: none. Connecting has a timeout of its own, 15 s.
    double timeout = 0;
    // Maximum size of the response, in bytes. The request fails if the response is larger.
    std::size_t most = 64 << 20;
};

struct HttpResponse {
    enum class Outcome { Answered, TimedOut, Aborted, Failed };  // Answered: a response arrived, with any status.
    Outcome outcome = Outcome::Failed;
    int status = 0;  // 0: no response.
    HttpHeaders headers;
    std::string body;
    std::string error;  // For the log. Also set if `status` is 400 or more.
    bool Good() const { return outcome == Outcome::Answered && status >= 200 && status < 400; }
};

class HttpCall {
public:
    HttpCall() = default;
    explicit HttpCall(std::uint64_t id) : id_(id) {}
    // The callback still runs: with Outcome::Aborted, or with the response if that has already arrived.
    void Abort() const;
    bool Finished() const;  // True once the callback is called, or if no request was sent.

private:
    std::uint64_t id_ = 0;
};

struct Http {
    using Done = Later<const HttpResponse&>;
    // Called once per frame with the received part of the response: as a fraction (0 to 1; 0 if the size is unknown)
    // and in bytes.
    using Progress = Later<float, std::int64_t>;
    static HttpCall Send(HttpRequest request, Done done, Progress progress = {});
    static HttpCall Get(std::string url, Done done, double timeout = 30);
};
