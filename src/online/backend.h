// Asks the game's own server, whose address is a setting. Each request ends with exactly one response, on a later
// frame, whatever happens on the way:
//
//     Backend::Post("game-event/get", {}, {this, &Loader::OnResponse});
//
// Whoever is logged in is named by headers. Where no address is set nobody should ask: it answers a connection error.
#pragma once
#include <memory>
#include "engine/base/json_fwd.h"
#include "engine/system/http.h"

struct BackendResponse {
    bool IsOk = false;                                      // the server did what it was asked for
    bool IsConnectionError = false;                         // nothing came back, or not all of it
    int Code = -1;                                          // none
    std::string ResponseAsText, ResultAsText, ErrorAsText;  // a text as it is, anything else as JSON

    const Json& ResponseAsJson() const { return *response_; }
    const Json& ResultAsJson() const;  // null: there is none
    const Json& ErrorAsJson() const;

    bool IsNotSignedIn() const { return Code == 666001; }  // the server doesn't know her token, or no longer

    // {"result": {"code": 1, "message": ANYTHING}}, or "error" in its place. What is neither is not OK.
    static BackendResponse Parse(const HttpAnswer& answer);

private:
    void Read(std::string_view kind, std::string& text);
    std::shared_ptr<const Json> response_ = Nothing();
    static std::shared_ptr<const Json> Nothing();
};

struct BackendRequest {
    std::string Endpoint;
    std::vector<HttpRequest::Field> Fields{};  // without a value: not sent
    std::optional<std::string> Body{};         // a text of any length, or
    std::optional<std::string> RawData{};      // bytes; never both
    HttpHeaders Headers{};                     // win over those that name the player
    double TimeOut = 30;                       // seconds
};

struct Backend {
    static constexpr std::string_view kProtocol = "v3";
    using Done = Later<const BackendResponse&>;
    static HttpCall Send(BackendRequest request, Done done);
    static HttpCall Post(std::string endpoint, std::vector<HttpRequest::Field> fields, Done done) {
        return Send({.Endpoint = std::move(endpoint), .Fields = std::move(fields)}, std::move(done));
    }
    static bool HasAddress();
};
