#include "online/social.h"
#include <algorithm>
#include "bridge/quor_social.h"
#include "core/addresses.h"
#include "core/localization.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "online/fb_token.h"
#include "online/login_controller.h"
#include "ui/message.h"

namespace {
constexpr double kTimeOut = 10;  // seconds
constexpr auto kNetwork = "facebook";

std::string TextOf(const Json& object, std::string_view member) { return Loose::Text(Loose::Member(object, member)); }

SocialUser ReadUser(const Json& user) {
    const Json& picture = Loose::Member(Loose::Member(user, "picture"), "data");
    return {.SocialId = TextOf(user, "id"),
            .Name = TextOf(user, "name"),
            .FirstName = TextOf(user, "first_name"),
            .PhotoUrl = Loose::Truth(Loose::Member(picture, "is_silhouette")) ? "" : TextOf(picture, "url"),
            .Email = TextOf(user, "email")};
}
GiftItem ReadGift(const Json& gift) {
    const auto is = [&](const char* what) {
        return Loose::Long(Loose::Member(gift, what)) != 0 || Loose::Member(gift, what) == true;
    };
    return {
        .Id = TextOf(gift, "id"),
        .SocialIdFrom = TextOf(gift, "facebook_id_from"),
        .ItemType = TextOf(gift, "item_type"),
        .Amount = static_cast<int>(std::clamp<std::int64_t>(Loose::Long(Loose::Member(gift, "amount")), 0, INT_MAX)),
        .IsRequest = is("is_request"),
        .IsCanBack = is("is_can_back")};
}

void AskFacebook(const std::string& url, Http::Done done) {
    const auto token = FbTokenHelper::SyncTolmFbWithNative();
    Http::Send({.url = url,
                .headers = {{"Authorization", "Bearer " + (token ? token->TokenString : "")}},
                .follows = false,  // the token is meant for this server alone
                .timeout = kTimeOut},
               std::move(done));
}
}  // namespace

SocialResponse SocialResponse::Parse(const BackendResponse& answer) {
    if (answer.IsOk) return {SocialCode::Success};
    return {answer.IsConnectionError ? SocialCode::ConnectionError
            : answer.IsNotSignedIn() ? SocialCode::AuthError
                                     : SocialCode::Error,
            answer.Code, answer.ErrorAsText.empty() ? "no answer that is one" : answer.ErrorAsText};
}
SocialResponse SocialResponse::Parse(const HttpAnswer& answer, Json& reply) {
    if (answer.outcome != HttpAnswer::Outcome::Answered) return {SocialCode::ConnectionError, -1, answer.error};
    auto json = JsonText::Parse(answer.body);
    if (!json || !json->is_object()) return {SocialCode::ExceptionError, -1, "no answer that is one"};
    reply = *std::move(json);
    const Json& error = Loose::Member(reply, "error");
    if (error.is_null() && answer.Good()) return {SocialCode::Success};
    const Json& code = Loose::Member(error, error.contains("error_subcode") ? "error_subcode" : "code");
    return {TextOf(error, "type") == "OAuthException" ? SocialCode::AuthError : SocialCode::Error,
            code.is_null() ? -1 : static_cast<int>(Loose::Long(code)), "refused: " + TextOf(error, "message")};
}

void SocialResponse::Tell() const {
    const auto text = [](const char* part) {
        return LocalizationService::Get(std::string("social.request.error.") + part);
    };
    if (Code == SocialCode::Canceled) return;
    if (Code == SocialCode::ConnectionError) return Message::TellNoInternet();
    if (SubCode == kTokenExpired)
        return Message{.Title = text("facebookauth.title"),
                       .Text = text("facebookauth.message"),
                       .AcceptLabel = text("facebookauth.button"),
                       .OnAccept = Always{[] {
                           if (const auto login = LoginController::Current()) login->ConnectFacebook();
                       }}}
            .Show();
    const bool auth = Code == SocialCode::AuthError;
    Message{.Title = text(auth ? "auth.title" : "unknown.title"),
            .Text = Format(text(auth ? "auth.message" : "unknown.message"), static_cast<int>(Code)),
            .OnAccept = Message::Nothing()}
        .Show();
}

bool SocialManager::IsLoggedIn() {
    return !Addresses::Get().Facebook.empty() && FbTokenHelper::SyncTolmFbWithNative().has_value();
}

void SocialManager::GetSessionUserAsync(Later<const SessionUserResponse&> done) {
    AskFacebook(Addresses::Get().Facebook + "/me?fields=picture,name,first_name,email",
                {this, [done](const HttpAnswer& answer) {
                     Json reply;
                     SessionUserResponse response{SocialResponse::Parse(answer, reply)};
                     response.User = ReadUser(reply);
                     done(response);
                 }});
}

void SocialManager::GetFriendsAsync(Later<const GetFriendsResponse&> done) {
    constexpr double kMinute = 60;
    if (!IsLoggedIn()) return done({{SocialCode::AuthError, SocialResponse::kTokenExpired}});
    const std::string by = LoginService::Current()->UserId();
    if (known_ && known_->by == by && DeviceClock::UtcNow() < known_->until) return done(known_->friends);
    const auto keep = [this, by, done](const GetFriendsResponse& response) {
        if (response.IsOk()) known_ = {by, DeviceClock::UtcNow() + TimeSpan::Of(kMinute), response};
        done(response);
    };
    RequestNextPage(Addresses::Get().Facebook +
                        "/me/friends?fields=id,name,first_name,email,picture.type(square).width(100).height(100)"
                        "&limit=100",
                    {}, {this, keep});
}
void SocialManager::RequestNextPage(const std::string& url, std::vector<SocialUser> friends,
                                    Later<const GetFriendsResponse&> done) {
    const auto read = [this, friends = std::move(friends), done](const HttpAnswer& answer) mutable {
        Json reply;
        const auto response = SocialResponse::Parse(answer, reply);
        if (!response.IsOk()) return done({response});
        const Json& page = reply.contains("friends") ? reply["friends"] : reply;
        for (const auto& one : Loose::Member(page, "data")) friends.push_back(ReadUser(one));
        const std::string next = TextOf(Loose::Member(page, "paging"), "next");
        if (next.empty()) ValidateOnBackend(std::move(friends), done);
        else if (next.starts_with(Addresses::Get().Facebook + "/")) RequestNextPage(next, std::move(friends), done);
        else done({{SocialCode::ExceptionError, -1, "the next page is elsewhere"}});
    };
    AskFacebook(url, {this, read});
}
void SocialManager::ValidateOnBackend(std::vector<SocialUser> friends, Later<const GetFriendsResponse&> done) {
    if (friends.empty()) return done({{SocialCode::Success}});
    std::string ids;
    for (const auto& one : friends) ids += (ids.empty() ? "" : ",") + one.SocialId;
    const auto validated = [friends = std::move(friends), done](const BackendResponse& r) mutable {
        GetFriendsResponse response{SocialResponse::Parse(r)};
        const std::string status = TextOf(r.ResultAsJson(), "status");
        if (response.IsOk() && status != "ok" && status != "fail") response = {{SocialCode::Error, -1, r.ResultAsText}};
        if (response.IsOk()) {
            for (const auto& bad : Loose::Member(r.ResultAsJson(), "bad_ids"))
                std::erase_if(friends, [&](const SocialUser& one) { return one.SocialId == Loose::Text(bad); });
            response.Friends = std::move(friends);
        }
        done(response);
    };
    Backend::Send({.Endpoint = "user/validate-friends",
                   .Fields = {{"ids", ids}, {"social_network", kNetwork}},
                   .TimeOut = kTimeOut},
                  {this, validated});
}

void SocialManager::GiftGetAsync(Later<const GiftGetResponse&> done) {
    const auto read = [done](const BackendResponse& r) {
        GiftGetResponse response{SocialResponse::Parse(r)};
        if (response.IsOk() && !r.ResultAsJson().is_array()) response = {{SocialCode::Error, -1, "no list of gifts"}};
        if (response.IsOk())
            for (const auto& gift : r.ResultAsJson()) response.Items.push_back(ReadGift(gift));
        done(response);
    };
    Backend::Send({.Endpoint = "gift/get", .Fields = {{"social_network", kNetwork}}, .TimeOut = kTimeOut},
                  {this, read});
}
void SocialManager::GiftConsumeAsync(const std::string& id, Later<const SocialResponse&> done) {
    const auto read = [done](const BackendResponse& r) {
        auto response = SocialResponse::Parse(r);
        if (response.IsOk() && TextOf(r.ResultAsJson(), "status") != "ok")
            response = {SocialCode::Error, -1, r.ResultAsText};
        done(response);
    };
    Backend::Send(
        {.Endpoint = "gift/consume", .Fields = {{"ids", id}, {"social_network", kNetwork}}, .TimeOut = kTimeOut},
        {this, read});
}

void SocialManager::GiftSendAsync(const GiftSendRequestItem& gift, const std::string& message,
                                  Later<const SocialResponse&> done) {
    using namespace QUORSDK;
    if (!IsLoggedIn()) return done({SocialCode::AuthError, SocialResponse::kTokenExpired});
    QuorContact to;
    to.key = gift.SocialIdTo;
    const auto told = [this, gift, done](const std::vector<QuorShareRequest>&, const std::string& error) {
        if (error.empty()) return SendToBackend(gift, done);
        done({error.starts_with("cancel") ? SocialCode::Canceled : SocialCode::Error, -1, error});
    };
    try {
        QuorSharingManager::ShareWithViaPlugin({to}, QuorConstants::CONNECT_PLUGIN_FACEBOOK, "", message, {this, told});
    } catch (const NativeError& error) { done({SocialCode::ExceptionError, -1, error.what()}); }
}
void SocialManager::SendToBackend(const GiftSendRequestItem& gift, Later<const SocialResponse&> done) {
    Json item{{"social_id_to", gift.SocialIdTo},
              {"item_type", gift.ItemType},
              {"amount", gift.Amount},
              {"is_request", false},
              {"is_can_back", gift.IsCanBack}};
    if (gift.RequestId > 0) item["request_id"] = gift.RequestId;
    const auto read = [done](const BackendResponse& r) {
        auto response = SocialResponse::Parse(r);
        const Json& sent = r.ResultAsJson();
        const std::string result =
            sent.is_array() && !sent.empty() ? TextOf(Loose::Member(sent[0], "value"), "result") : "";
        const bool good = result == "ok created" || result == "ok updated" || result == "ok cooldown";
        if (response.IsOk() && !good) response = {SocialCode::Error, -1, r.ResultAsText};
        done(response);
    };
    Backend::Send({.Endpoint = "gift/send",
                   .Fields = {{"social_network", kNetwork}, {"payload", JsonText::Write(Json::array({item}))}},
                   .TimeOut = kTimeOut},
                  {this, read});
}
