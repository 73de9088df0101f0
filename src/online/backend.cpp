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
    return Loose::Member(Loose::Member(*response_, "result"), "message");
}
const Json& BackendResponse::ErrorAsJson() const {
    return Loose::Member(Loose::Member(*response_, "error"), "message");
}

void BackendResponse::Read(std::string_view kind, std::string& text) {
    const Json& envelope = Loose::Member(*response_, kind);
    if (const Json& code = Loose::Member(envelope, "code"); !code.is_null()) Code = static_cast<int>(Loose::Long(code));
    const Json& message = Loose::Member(envelope, "message");
    text = message.is_structured() ? JsonText::Write(message) : Loose::Text(message);
}

BackendResponse BackendResponse::Parse(const HttpAnswer& answer) {
    BackendResponse r;
    r.IsConnectionError = answer.outcome != HttpAnswer::Outcome::Answered;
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
                     .follows = false,  // what names the player is meant for this server alone
                     .timeout = request.TimeOut,
                     .most = 16 << 20};  // the largest island, with room to spare
    if (request.Body) http.form->push_back({"body", std::move(request.Body)});
    if (request.RawData) http.form->push_back({"raw", std::move(request.RawData), true});

    http.headers = {{"X-Client-Version", QvVersion::Get().CurrentVersion()},
                    {"X-Client-Protocol", std::string(kProtocol)},
                    {"X-Client-Platform", Native::Side().Facts().platform}};
    for (const auto& [name, value] : request.Headers) http.headers.Set(name, value);
    if (LoginService::IsAnybodyIn()) {
        const auto login = LoginService::Current();
        http.headers.AddMissing("X-User-Id", login->UserId());
        http.headers.AddMissing("X-User-Token", login->BackendToken());
    }
    return Http::Send(std::move(http), Always{[done = std::move(done)](const HttpAnswer& answer) {
                          done(BackendResponse::Parse(answer));
                      }});
}
