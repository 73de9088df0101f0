#include "online/social_response.h"
#include "core/localization.h"
#include "core/login.h"
#include "engine/base/enum_names.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "online/fb_token.h"
#include "online/login_controller.h"
#include "ui/message.h"

SocialResponseCodes::Code SocialResponseCodes::GetCode(int code) {
    if (code >= 200 && code < 300) return FBPermissionDenied;
    switch (code) {
        case FBAPIUnknown:
        case FBAPIService:
        case FBAPITooManyCalls:
        case FBAPIPermissionDenied:
        case FBAPIUserTooManyCalls:
        case FBAPISession:
        case FBAccessTokenExpired:
        case FBApplicationLimitReached:
        case FBTemporarilyBlocked:
        case FBAppNotInstalled:
        case FBUserCheckpointed:
        case FBPasswordChanged:
        case FBExpiredLogin:
        case FBUnconfirmedUser:
        case FBInvalidAccessToken:
        case FBDuplicatePost:
        case FBErrorPostingLink:
            return static_cast<Code>(code);
        default:
            return Undefined;
    }
}

SocialResponse SocialResponse::Parse(const BackendResponse& answer) {
    if (answer.IsOk) return {SocialCode::Success};
    return {answer.IsConnectionError ? SocialCode::ConnectionError
            : answer.IsNotSignedIn() ? SocialCode::AuthError
                                     : SocialCode::Error,
            answer.Code, answer.ErrorAsText.empty() ? "invalid response" : answer.ErrorAsText};
}

void SocialResponse::ReadError(const Json& reply) {
    const Json& error = LooseJson::Member(reply, "error");
    if (LooseJson::Text(LooseJson::Member(error, "type")) == "OAuthException") Code = SocialCode::AuthError;
    for (const auto* which : {"code", "error_subcode"})  // The subcode is more precise: it replaces the code.
        if (const Json& code = LooseJson::Member(error, which); !code.is_null())
            SubCode = static_cast<int>(LooseJson::Long(code));
}
SocialResponse SocialResponse::Parse(const HttpResponse& answer, Json& reply) {
    if (answer.outcome != HttpResponse::Outcome::Answered) return {SocialCode::ConnectionError, -1, answer.error};
    auto json = JsonText::Parse(answer.body);
    if (!json || !json->is_object()) return {SocialCode::ExceptionError, -1, "invalid response"};
    reply = *std::move(json);
    const Json& error = LooseJson::Member(reply, "error");
    if (error.is_null() && answer.Good()) return {SocialCode::Success};
    SocialResponse refused{SocialCode::Error, -1, "refused: " + LooseJson::Text(LooseJson::Member(error, "message"))};
    refused.ReadError(reply);
    return refused;
}
SocialResponse SocialResponse::ParseDialog(const std::string& error, bool closed, Json reply) {
    if (LooseJson::Member(reply, "cancelled") == true) return {SocialCode::Canceled, -1, error};
    if (error.empty()) return {closed ? SocialCode::Error : SocialCode::Success};
    SocialResponse failed{SocialCode::Error, -1, error};
    if (reply.is_null() && error == "Couldn't resolve host name") failed.Code = SocialCode::ConnectionError;
    failed.ReadError(reply);
    return failed;
}

void SocialResponse::Tell() const {
    const auto text = [](const char* part) {
        return LocalizationService::Get(std::string("social.request.error.") + part);
    };
    if (Code == SocialCode::Canceled || SubCode == kTold) return;
    if (Code == SocialCode::ConnectionError) return Message::TellNoInternet();
    switch (SocialResponseCodes::GetCode(SubCode)) {
        case SocialResponseCodes::FBAccessTokenExpired:
        case SocialResponseCodes::FBPasswordChanged:
        case SocialResponseCodes::FBExpiredLogin:
        case SocialResponseCodes::FBInvalidAccessToken:
            return Message{.Title = text("facebookauth.title"),
                           .Text = text("facebookauth.message"),
                           .AcceptLabel = text("facebookauth.button"),
                           .OnAccept = Always{[] {
                               if (const auto login = LoginController::Current()) login->ConnectFacebook();
                           }}}
                .Show();
        default:
            break;
    }
    const bool auth = Code == SocialCode::AuthError;
    Message{.Title = text(auth ? "auth.title" : "unknown.title"),
            .Text = Format(text(auth ? "auth.message" : "unknown.message"), static_cast<int>(Code)),
            .OnAccept = Message::Nothing()}
        .Show();
}

std::string SocialResponse::ToText() const {
    std::string error = Error;
    const auto hide = [&](const std::string& secret) {  // Error messages may repeat the request, with its access token.
        if (secret.empty()) return;
        for (auto at = error.find(secret); at != error.npos; at = error.find(secret, at))
            error.replace(at, secret.size(), "...");
    };
    if (const auto token = FbTokenHelper::SyncTolmFbWithNative()) hide(token->TokenString);
    if (const auto login = LoginService::Current()) hide(login->BackendToken().value_or(""));
    const auto code = Code == SocialCode::NotSet ? "NotSet" : kEnumNames<SocialCode>[static_cast<std::size_t>(Code)];
    return Format("code: {0}, subcode: {1}, error: {2}", code, SubCode, error.empty() ? "none" : error);
}
