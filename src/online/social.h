// The player's friends on Facebook: gifts and wishes (requests for a gift) between them, and how far each one has come.
// Facebook knows who the friends are. The game's server stores the rest.
//
//     SocialService::Current()->GiftGetAsync({this, [](const GiftGetResponse& gifts) { ... }});
//
// `done` is called once for each request, whether or not it succeeds. Recent responses are taken from a cache
// (response_cache.h).
#pragma once
#include "core/record.h"
#include "core/service.h"
#include "online/social_response.h"

struct SocialUser {
    std::string SocialId, Name, FirstName, PhotoUrl, Email;
    // For the cache of friends. Leaves out their e-mail addresses.
    void Describe(Members& m) { m("SocialId", SocialId)("Name", Name)("FirstName", FirstName)("PhotoUrl", PhotoUrl); }
};
struct GiftItem {
    std::string Id, SocialIdFrom, ItemType;  // `ItemType`: a currency or a piece.
    int Amount = 0;
    bool IsRequest = false;  // A wish: the friend would like to have this.
    bool IsCanBack = false;  // True if the player may send a gift back.
    bool IsUsed = false;
    void Describe(Members& m) {
        m("Id", Id)("SocialIdFrom", SocialIdFrom)("ItemType", ItemType)("Amount", Amount);
        m("IsRequest", IsRequest)("IsCanBack", IsCanBack)("IsUsed", IsUsed);
    }
};
struct GiftSendRequestItem {
    std::string SocialIdTo, ItemType;
    int Amount = 0;
    bool IsRequest = false;  // A wish: the player would like to have this.
    int RequestId = 0;       // The friend's wish that this gift fulfils. 0 if none.
    bool IsCanBack = false;
};
enum class GiftSendStatus { Error, Cooldown, Created, Updated };  // Cooldown: the friend got a gift recently.
struct GiftSendResponseItem {
    std::string SocialIdTo, ItemType;
    bool IsRequest = false, IsCanBack = false;
    GiftSendStatus Status = GiftSendStatus::Error;
};
struct UserPositionItem {
    std::string SocialId;
    int World = 0;
    std::string Level;
    void Describe(Members& m) { m("SocialId", SocialId)("World", World)("Level", Level); }
};

// Posts on Facebook. Facebook's own window first asks the player for consent.
struct FeedPost {
    std::string Link{}, Title{}, Description{}, Picture{};
};
struct AppRequest {
    std::string Message{}, Title{}, Data{};
    std::vector<std::string> To{}, Filters{}, Exclude{};  // If `To` is empty, the player chooses the friends.
    int Most = -1;                                        // How many friends the player can choose. -1: any number.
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
struct GiftConsumeResponse : SocialResponse {
    int ConsumedCount = 0;
    std::vector<GiftItem> Items{};
};
struct GiftSendResponse : SocialResponse {
    std::vector<GiftSendResponseItem> Items{};  // The result for each gift.
};
struct UserPositionGetResponse : SocialResponse {
    std::vector<UserPositionItem> Items{};
};
struct SpamSocialResponse : SocialResponse {
    std::string RequestId{};
    std::vector<std::string> AffectedUserIds{};
};

class SocialManager : public Object {
public:
    static bool IsLoggedIn();  // True if signed in to Facebook, and Facebook's address is set.

    void GetSessionUserAsync(Later<const SessionUserResponse&> done);
    void GetFriendsAsync(Later<const GetFriendsResponse&> done);  // Only friends who also play the game.
    void InviteAsync(Later<const SocialResponse&> done);          // Not supported: always fails.
    void PostAsync(const FeedPost& post, Later<const SpamSocialResponse&> done);
    void PostAsync(const AppRequest& request, Later<const SpamSocialResponse&> done);

    void GiftGetAsync(Later<const GiftGetResponse&> done);  // Gifts and wishes that the player hasn't answered yet.
    void GiftConsumeAsync(const std::vector<std::string>& ids, Later<const GiftConsumeResponse&> done);
    // Sends `notice` to the friends through Facebook. If that succeeds, sends the gifts to the game's server.
    void GiftSendAsync(const std::vector<GiftSendRequestItem>& gifts, const AppRequest& notice,
                       Later<const GiftSendResponse&> done);

    // How far the player and their friends have come in a world. If there is no response, UserPositionGetAsync() uses
    // an older one from the cache.
    void UserPositionSetAsync(int world, const std::string& level, Later<const SocialResponse&> done);
    void UserPositionGetAsync(int world, Later<const UserPositionGetResponse&> done);

private:
    void RequestNextPage(const std::string& url, std::vector<SocialUser> friends,
                         Later<const GetFriendsResponse&> done);
    void ValidateOnBackend(std::vector<SocialUser> friends, Later<const GetFriendsResponse&> done);
    void SendToBackend(const std::vector<GiftSendRequestItem>& gifts, Later<const GiftSendResponse&> done);
    void AskPositions(int world, const std::vector<SocialUser>& of, Later<const UserPositionGetResponse&> done);
    void OpenDialog(const Json& settings, Later<const SpamSocialResponse&> done);
};
class SocialService : public QvService<SocialManager> {};
