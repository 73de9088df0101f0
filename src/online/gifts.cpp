// SocialManager's requests to the game's server: gifts, wishes, and how far the player's friends have come.
#include <fmt/ranges.h>
#include <algorithm>
#include "core/login.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "online/response_cache.h"
#include "online/social.h"

namespace {
std::string Word(const Json& object, const char* member) { return LooseJson::Text(LooseJson::Member(object, member)); }
bool Is(const Json& object, const char* member) {
    const Json& value = LooseJson::Member(object, member);
    return LooseJson::Long(value) != 0 || value == true;
}
int NumberOf(const Json& object, const char* member) {
    return static_cast<int>(std::clamp<std::int64_t>(LooseJson::Long(LooseJson::Member(object, member)), 0, INT_MAX));
}

std::vector<GiftItem> ReadGifts(const Json& gifts) {
    std::vector<GiftItem> items;
    for (const auto& gift : gifts)
        items.push_back({.Id = Word(gift, "id"),
                         .SocialIdFrom = Word(gift, "facebook_id_from"),
                         .ItemType = Word(gift, "item_type"),
                         .Amount = NumberOf(gift, "amount"),
                         .IsRequest = Is(gift, "is_request"),
                         .IsCanBack = Is(gift, "is_can_back"),
                         .IsUsed = Is(gift, "is_used")});
    return items;
}
GiftSendResponseItem ReadVerdict(const Json& verdict) {
    const std::string result = Word(verdict, "result");
    return {.SocialIdTo = Word(verdict, "social_id_to"),
            .ItemType = Word(verdict, "item_type"),
            .IsRequest = Is(verdict, "is_request"),
            .IsCanBack = Is(verdict, "is_can_back"),
            .Status = result == "ok created"    ? GiftSendStatus::Created
                      : result == "ok updated"  ? GiftSendStatus::Updated
                      : result == "ok cooldown" ? GiftSendStatus::Cooldown
                                                : GiftSendStatus::Error};
}

std::string Joined(const std::vector<std::string>& ids) { return fmt::format("{}", fmt::join(ids, ",")); }
BackendRequest Question(std::string endpoint, std::vector<HttpRequest::Field> fields) {
    return {.Endpoint = std::move(endpoint), .Fields = std::move(fields), .TimeOut = 10};
}
const HttpRequest::Field kAtFacebook{"social_network", "facebook"};

std::string Player() { return LoginService::IsLoggedIn() ? LoginService::Current()->UserId() : ""; }
std::string InWorld(int world) { return Player() + " " + std::to_string(world); }
}  // namespace

void SocialManager::GiftGetAsync(Later<const GiftGetResponse&> done) {
    constexpr double kHalfMinute = 30;
    if (auto known = ResponseCache::Find<GiftItem>(ResponseCache::kGifts, Player(), kHalfMinute))
        return done({{SocialCode::Success}, *std::move(known)});
    const auto read = [done, by = Player()](const BackendResponse& r) {
        GiftGetResponse response{SocialResponse::Parse(r)};
        if (response.IsOk() && !r.ResultAsJson().is_array())
            response = {{SocialCode::Error, -1, "the response isn't a list of gifts"}};
        if (response.IsOk()) {
            response.Items = ReadGifts(r.ResultAsJson());
            std::erase_if(response.Items, [](const GiftItem& one) { return one.IsUsed; });
            if (by == Player()) ResponseCache::Keep(ResponseCache::kGifts, by, response.Items);
        }
        done(response);
    };
    Backend::Send(Question("gift/get", {kAtFacebook}), {this, read});
}

void SocialManager::GiftConsumeAsync(const std::vector<std::string>& ids, Later<const GiftConsumeResponse&> done) {
    ResponseCache::Drop(ResponseCache::kGifts);
    const auto read = [done](const BackendResponse& r) {
        GiftConsumeResponse response{SocialResponse::Parse(r)};
        const Json& taken = LooseJson::Member(r.ResultAsJson(), "message");
        if (response.IsOk() && Word(r.ResultAsJson(), "status") != "ok")
            response = {{SocialCode::Error, -1, r.ResultAsText}};
        if (response.IsOk()) {
            response.ConsumedCount = NumberOf(taken, "consumed");
            response.Items = ReadGifts(LooseJson::Member(taken, "items"));
        }
        done(response);
    };
    Backend::Send(Question("gift/consume", {{"ids", Joined(ids)}, kAtFacebook}), {this, read});
}

void SocialManager::GiftSendAsync(const std::vector<GiftSendRequestItem>& gifts, const AppRequest& notice,
                                  Later<const GiftSendResponse&> done) {
    if (std::ranges::any_of(gifts, [](const auto& gift) { return gift.IsRequest && gift.RequestId > 0; }))
        return done({{SocialCode::ExceptionError, -1, "'RequestId' field is not allowed if 'IsRequest' = true."}});
    const auto send = [this, gifts, done](const SpamSocialResponse& post) {
        if (post.IsOk()) SendToBackend(gifts, done);
        else done({static_cast<const SocialResponse&>(post)});
    };
    PostAsync(notice, {this, send});
}
void SocialManager::SendToBackend(const std::vector<GiftSendRequestItem>& gifts, Later<const GiftSendResponse&> done) {
    constexpr std::size_t kMostInField = 1500;  // In UTF-16 units. Longer texts are sent as `Body`.
    Json payload = Json::array();
    for (const auto& gift : gifts) {
        payload.push_back({{"social_id_to", gift.SocialIdTo},
                           {"item_type", gift.ItemType},
                           {"amount", gift.Amount},
                           {"is_request", gift.IsRequest},
                           {"is_can_back", gift.IsCanBack}});
        if (gift.RequestId > 0) payload.back()["request_id"] = gift.RequestId;
    }
    auto request = Question("gift/send", {kAtFacebook});
    std::string text = JsonText::Write(payload);
    if (ToUtf16(text).size() > kMostInField) request.Body = std::move(text);
    else request.Fields.push_back({"payload", std::move(text)});

    const auto read = [done](const BackendResponse& r) {
        GiftSendResponse response{SocialResponse::Parse(r)};
        if (response.IsOk() && !r.ResultAsJson().is_array()) response = {{SocialCode::Error, -1, r.ResultAsText}};
        if (response.IsOk())
            for (const auto& one : r.ResultAsJson())
                response.Items.push_back(ReadVerdict(LooseJson::Member(one, "value")));
        done(response);
    };
    Backend::Send(std::move(request), {this, read});
}

void SocialManager::UserPositionSetAsync(int world, const std::string& level, Later<const SocialResponse&> done) {
    const auto read = [done](const BackendResponse& r) {
        auto response = SocialResponse::Parse(r);
        const std::string status = Word(r.ResultAsJson(), "status");
        if (response.IsOk() && status != "ok created" && status != "ok updated")
            response = {SocialCode::Error, -1, r.ResultAsText};
        done(response);
    };
    Backend::Send(Question("user-position/set", {{"world", std::to_string(world)}, {"level", level}}), {this, read});
}

void SocialManager::UserPositionGetAsync(int world, Later<const UserPositionGetResponse&> done) {
    constexpr double kFiveMinutes = 300;
    const auto known = [about = InWorld(world)](double seconds) {
        return ResponseCache::Find<UserPositionItem>(ResponseCache::kPositions, about, seconds);
    };
    if (auto fresh = known(kFiveMinutes)) return done({{SocialCode::Success}, *std::move(fresh)});
    const auto answer = [known, done](const UserPositionGetResponse& response) {
        auto old = response.IsOk() ? std::nullopt : known(ResponseCache::kAnyAge);
        if (old) done({{SocialCode::Success}, *std::move(old)});
        else done(response);
    };
    GetFriendsAsync({this, [this, world, answer](const GetFriendsResponse& friends) {
                         if (friends.IsOk() && !friends.Friends.empty())
                             AskPositions(world, friends.Friends, {this, answer});
                         else answer({static_cast<const SocialResponse&>(friends)});
                     }});
}
void SocialManager::AskPositions(int world, const std::vector<SocialUser>& of,
                                 Later<const UserPositionGetResponse&> done) {
    std::vector<std::string> ids;
    for (const auto& one : of) ids.push_back(one.SocialId);
    const auto read = [done, about = InWorld(world), world](const BackendResponse& r) {
        UserPositionGetResponse response{SocialResponse::Parse(r)};
        if (response.IsOk() && !r.ResultAsJson().is_array()) response = {{SocialCode::Error, -1, r.ResultAsText}};
        if (response.IsOk()) {
            for (const auto& one : r.ResultAsJson())
                response.Items.push_back({Word(one, "facebook_id"), NumberOf(one, "world"), Word(one, "level")});
            if (about == InWorld(world)) ResponseCache::Keep(ResponseCache::kPositions, about, response.Items);
        }
        done(response);
    };
    Backend::Send(
        Question("user-position/get", {{"world", std::to_string(world)}, {"friends_ids", Joined(ids)}, kAtFacebook}),
        {this, read});
}
