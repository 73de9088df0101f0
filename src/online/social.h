// Friends of a player who is at Facebook too, and what they send each other. Who they are is asked there; gifts are
// kept by the game's server until whom they are for has them.
//
//     SocialService::Current()->GiftGetAsync({this, [](const GiftGetResponse& gifts) { ... }});
//
// Each question ends with one response, good or bad.
#pragma once
#include "core/service.h"
#include "engine/system/time.h"
#include "online/backend.h"

enum class SocialCode { NotSet = -1, Success, Canceled, Error, ConnectionError, AuthError, ExceptionError };

struct SocialResponse {
    static constexpr int kTokenExpired = 190;  // by Facebook's count

    SocialCode Code = SocialCode::NotSet;
    int SubCode = -1;  // of the server that refused
    std::string Error{};
    bool IsOk() const { return Code == SocialCode::Success && Error.empty(); }

    static SocialResponse Parse(const BackendResponse& answer);
    static SocialResponse Parse(const HttpAnswer& answer, Json& reply);  // of Facebook
    void Tell() const;  // the player; what she stopped herself she knows
};

struct SocialUser {
    std::string SocialId, Name, FirstName, PhotoUrl, Email;
};
struct GiftItem {
    std::string Id, SocialIdFrom, ItemType;  // a currency or a piece
    int Amount = 0;
    bool IsRequest = false;  // he would like to have it
    bool IsCanBack = false;  // she may send one back
};
struct GiftSendRequestItem {
    std::string SocialIdTo, ItemType;
    int Amount = 0;
    int RequestId = 0;  // that it answers
    bool IsCanBack = false;
};

struct SessionUserResponse : SocialResponse {
    SocialUser User{};
};
struct GetFriendsResponse : SocialResponse {
    std::vector<SocialUser> Friends{};
};
struct GiftGetResponse : SocialResponse {
    std::vector<GiftItem> Items{};
};

class SocialManager : public Object {
public:
    static bool IsLoggedIn();  // at Facebook, and the game knows where that is

    void GetSessionUserAsync(Later<const SessionUserResponse&> done);
    void GetFriendsAsync(Later<const GetFriendsResponse&> done);  // who play, too; asked once a minute

    void GiftGetAsync(Later<const GiftGetResponse&> done);  // that wait for her
    void GiftConsumeAsync(const std::string& id, Later<const SocialResponse&> done);
    // Facebook tells her friend, with her consent, and then the server has it for him. One that he had lately is
    // refused.
    void GiftSendAsync(const GiftSendRequestItem& gift, const std::string& message, Later<const SocialResponse&> done);

private:
    void RequestNextPage(const std::string& url, std::vector<SocialUser> friends,
                         Later<const GetFriendsResponse&> done);
    void ValidateOnBackend(std::vector<SocialUser> friends, Later<const GetFriendsResponse&> done);
    void SendToBackend(const GiftSendRequestItem& gift, Later<const SocialResponse&> done);

    struct Known {
        std::string by;  // who asked
        DateTime until;
        GetFriendsResponse friends;
    };
    std::optional<Known> known_;
};
class SocialService : public QvService<SocialManager> {};
