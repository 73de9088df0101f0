// Sends requests to the game's own server. The callback is called exactly once for each request, in a later frame,
// whether or not the server responds:
//
//     Backend::Post("game-event/get", {}, {this, &Loader::OnResponse});
//
// Headers carry the id and access token of the signed-in player. If no server is set up (HasAddress() returns false),
// all requests fail with a connection error.
#pragma once
#include <memory>
#include "engine/base/json_fwd.h"
#include "engine/system/http.h"

struct BackendResponse {
    bool IsOk = false;                                      // True if the response has a result, not an error.
    bool IsConnectionError = false;                         // True if there was no response, or an incomplete one.
    int Code = -1;                                          // The server's code for the result or error. -1: none.
    std::string ResponseAsText, ResultAsText, ErrorAsText;  // Objects and arrays are written as JSON.

    const Json& ResponseAsJson() const { return *response_; }
    const Json& ResultAsJson() const;  // Null if the response has no result.
    const Json& ErrorAsJson() const;

    bool IsNotSignedIn() const { return Code == 666001; }  // True if the server has rejected the player's access token.

    // Expects {"result": {"code": 1, "message": ANYTHING}}, or the same with "error" instead of "result". IsOk is true
    // only if there is a result.
    static BackendResponse Parse(const HttpResponse& answer);

private:
    void Read(std::string_view kind, std::string& text);
    std::shared_ptr<const Json> response_ = Nothing();
    static std::shared_ptr<const Json> Nothing();
};

struct BackendRequest {
    std::string Endpoint;
    std::vector<HttpRequest::Field> Fields{};  // Fields without a value aren't sent.
    std::optional<std::string> Body{};         // A long text, sent as the field "body".
    std::optional<std::string> RawData{};      // Bytes, sent as the field "raw". Not together with `Body`.
    HttpHeaders Headers{};                     // Replace the usual headers of the same name, such as the access token.
    double TimeOut = 30;                       // In seconds.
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
