#include "online/backend.h"
#include "core/addresses.h"
#include "core/login.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/native.h"

std::shared_ptr<const Json> BackendResponse::Nothing() {
    static const auto nothing = std::make_shared<const Json>();
    return nothing;
}
const Json& BackendResponse::ResultAsJson() const {
    return LooseJson::Member(LooseJson::Member(*response_, "result"), "message");
}
const Json& BackendResponse::ErrorAsJson() const {
    return LooseJson::Member(LooseJson::Member(*response_, "error"), "message");
}

void BackendResponse::Read(std::string_view kind, std::string& text) {
    const Json& envelope = LooseJson::Member(*response_, kind);
    if (const Json& code = LooseJson::Member(envelope, "code"); !code.is_null())
        Code = static_cast<int>(LooseJson::Long(code));
    const Json& message = LooseJson::Member(envelope, "message");
    text = message.is_structured() ? JsonText::Write(message) : LooseJson::Text(message);
}

BackendResponse BackendResponse::Parse(const HttpResponse& answer) {
    BackendResponse r;
    r.IsConnectionError = answer.outcome != HttpResponse::Outcome::Answered;
    if (r.IsConnectionError) return r;
    r.ResponseAsText = answer.body;
    auto json = JsonText::Parse(answer.body);
    if (!json || !json->is_object()) return r;
    r.response_ = std::make_shared<const Json>(std::move(*json));
    if (r.response_->contains("error")) r.Read("error", r.ErrorAsText);
    else if (r.response_->contains("result")) {
        r.Read("result", r.ResultAsText);
        r.IsOk = true;
    }
    return r;
}

bool Backend::HasAddress() { return !Addresses::Get().Backend.empty(); }

HttpCall Backend::Send(BackendRequest request, Done done) {
    if (request.Body && request.RawData) {
        LogBook::Error(request.Endpoint + ": a request has a text or bytes, not both");
        return {};
    }
    std::string_view endpoint = request.Endpoint;
    if (endpoint.starts_with('/')) endpoint.remove_prefix(1);
    HttpRequest http{.url = Addresses::Get().Backend + '/' + std::string(kProtocol) + '/' + std::string(endpoint),
                     .method = "POST",
                     .form = std::move(request.Fields),
                     .multipart = request.Body.has_value(),
                     .follows = false,  // No redirects: other servers must not get the access token.
                     .timeout = request.TimeOut,
                     .most = 16 << 20};  // Largest response, in bytes. Every save is smaller.
    if (request.Body) http.form->push_back({"body", std::move(request.Body)});
    if (request.RawData) http.form->push_back({"raw", std::move(request.RawData), true});

    http.headers = {{"X-Client-Version", QvVersion::Get().CurrentVersion()},
                    {"X-Client-Protocol", std::string(kProtocol)},
                    {"X-Client-Platform", Native::Side().Facts().platform}};
    for (const auto& [name, value] : request.Headers) http.headers.Set(name, value);
    if (LoginService::IsLoggedIn()) {
        const auto login = LoginService::Current();
        http.headers.AddMissing("X-User-Id", login->UserId());
        http.headers.AddMissing("X-User-Token", login->BackendToken());
    }
    return Http::Send(std::move(http), Always{[done = std::move(done)](const HttpResponse& answer) {
                          done(BackendResponse::Parse(answer));
                      }});
}
