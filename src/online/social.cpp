#include "online/social.h"
#include "core/addresses.h"
#include "core/login.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "online/fb_token.h"
#include "online/response_cache.h"

namespace {
constexpr double kTimeOut = 10;  // In seconds.
constexpr auto kNetwork = "facebook";

std::string TextOf(const Json& object, std::string_view member) {
    return LooseJson::Text(LooseJson::Member(object, member));
}

SocialUser ReadUser(const Json& user) {
    const Json& picture = LooseJson::Member(LooseJson::Member(user, "picture"), "data");
    return {.SocialId = TextOf(user, "id"),
            .Name = TextOf(user, "name"),
            .FirstName = TextOf(user, "first_name"),
            .PhotoUrl = LooseJson::Truth(LooseJson::Member(picture, "is_silhouette")) ? "" : TextOf(picture, "url"),
            .Email = TextOf(user, "email")};
}

void AskFacebook(const std::string& url, Http::Done done) {
    const auto token = FbTokenHelper::SyncTolmFbWithNative();
    Http::Send({.url = url,
                .headers = {{"Authorization", "Bearer " + (token ? token->TokenString : "")}},
                .follows = false,  // No redirects: other servers must not get the access token.
                .timeout = kTimeOut},
               std::move(done));
}
}  // namespace

bool SocialManager::IsLoggedIn() {
    return !Addresses::Get().Facebook.empty() && FbTokenHelper::SyncTolmFbWithNative().has_value();
}

void SocialManager::GetSessionUserAsync(Later<const SessionUserResponse&> done) {
    AskFacebook(Addresses::Get().Facebook + "/me?fields=picture,name,first_name,email",
                {this, [done](const HttpResponse& answer) {
                     Json reply;
                     SessionUserResponse response{SocialResponse::Parse(answer, reply)};
                     response.User = ReadUser(reply);
                     done(response);
                 }});
}

void SocialManager::GetFriendsAsync(Later<const GetFriendsResponse&> done) {
    constexpr double kMinute = 60;
    if (!IsLoggedIn()) return done({{SocialCode::AuthError, SocialResponseCodes::FBAccessTokenExpired}});
    const std::string by = LoginService::Current()->UserId();
    if (auto known = ResponseCache::Find<SocialUser>(ResponseCache::kFriends, by, kMinute))
        return done({{SocialCode::Success}, *std::move(known)});
    const auto keep = [by, done](const GetFriendsResponse& response) {
        if (response.IsOk() && by == LoginService::Current()->UserId())
            ResponseCache::Keep(ResponseCache::kFriends, by, response.Friends);
        done(response);
    };
    RequestNextPage(Addresses::Get().Facebook +
                        "/me/friends?fields=id,name,first_name,email,picture.type(square).width(100).height(100)"
                        "&limit=100",
                    {}, {this, keep});
}
void SocialManager::RequestNextPage(const std::string& url, std::vector<SocialUser> friends,
                                    Later<const GetFriendsResponse&> done) {
    const auto read = [this, friends = std::move(friends), done](const HttpResponse& answer) mutable {
        Json reply;
        const auto response = SocialResponse::Parse(answer, reply);
        if (!response.IsOk()) return done({response});
        const Json& page = reply.contains("friends") ? reply["friends"] : reply;
        for (const auto& one : LooseJson::Member(page, "data")) friends.push_back(ReadUser(one));
        const std::string next = TextOf(LooseJson::Member(page, "paging"), "next");
        if (next.empty()) ValidateOnBackend(std::move(friends), done);
        else if (next.starts_with(Addresses::Get().Facebook + "/")) RequestNextPage(next, std::move(friends), done);
        else done({{SocialCode::ExceptionError, -1, "the next page is on another server"}});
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
            for (const auto& bad : LooseJson::Member(r.ResultAsJson(), "bad_ids"))
                std::erase_if(friends, [&](const SocialUser& one) { return one.SocialId == LooseJson::Text(bad); });
            response.Friends = std::move(friends);
        }
        done(response);
    };
    Backend::Send({.Endpoint = "user/validate-friends",
                   .Fields = {{"ids", ids}, {"social_network", kNetwork}},
                   .TimeOut = kTimeOut},
                  {this, validated});
}

void SocialManager::InviteAsync(Later<const SocialResponse&> done) {
    done({SocialCode::Error, -1, "invitations aren't supported"});
}
