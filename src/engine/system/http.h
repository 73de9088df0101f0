// HTTP: asks servers, beside the game. Several requests may be under way; each ends with exactly one answer, on the
// main thread and on a later frame, never inside Send or Abort. Only http and https; certificates are checked.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/base/later.h"

// Names are the same in any letter case and stand once. A header without value, or an empty one, is not sent; it still
// counts as present, so that a caller can keep out what AddMissing would add.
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
    std::string Get(std::string_view name) const;  // empty when there is none
    auto begin() const { return all_.begin(); }
    auto end() const { return all_.end(); }
    bool empty() const { return all_.empty(); }

private:
    const Value* Find(std::string_view name) const;
    std::vector<std::pair<std::string, Value>> all_;
};

struct HttpRequest {
    std::string url{};
    std::string method = "GET";  // GET and HEAD send no body
    HttpHeaders headers{};

    // What is sent: a form when it has fields, else the body as it is. Fields without value are left out, the others
    // go in this order. With `multipart`, or any field of bytes, the form is sent in parts, else URL-encoded.
    struct Field {
        std::string name;
        std::optional<std::string> value;
        bool bytes = false;
    };
    std::optional<std::vector<Field>> form{};
    bool multipart = false;
    std::string body{};

    bool follows = true;          // goes on where the server points; false: that is the answer
    double timeout = 0;           // seconds for the whole exchange; 0 or less: none
    std::size_t most = 64 << 20;  // bytes of an answer; a longer one fails
};

struct HttpAnswer {
    enum class Outcome { Answered, TimedOut, Aborted, Failed };  // Answered: whatever the status
    Outcome outcome = Outcome::Failed;
    int status = 0;  // 0: no answer came
    HttpHeaders headers;
    std::string body;
    std::string error;  // what went wrong, for the log; also for an answer with a status of 400 or more
    bool Good() const { return outcome == Outcome::Answered && status >= 200 && status < 400; }
};

class HttpCall {
public:
    HttpCall() = default;
    explicit HttpCall(std::uint64_t id) : id_(id) {}
    void Abort() const;     // the answer still comes, unless it is on its way already: Aborted
    bool Finished() const;  // its answer was given; also for a call that was never made

private:
    std::uint64_t id_ = 0;
};

struct Http {
    using Done = Later<const HttpAnswer&>;
    using Progress = Later<float, std::int64_t>;  // each frame: part received (0 to 1; 0 while unknown), bytes
    static HttpCall Send(HttpRequest request, Done done, Progress progress = {});
    static HttpCall Get(std::string url, Done done, double timeout = 30);
};
