// Friends of a player who is at Facebook too: what they send each other, and how far they have come. Who they are is
// asked there; gifts, wishes and positions are kept by the game's server.
//
//     SocialService::Current()->GiftGetAsync({this, [](const GiftGetResponse& gifts) { ... }});
//
// Each question ends with one response, good or bad. What was answered lately isn't asked again (kept_answers.h).
#pragma once
#include "core/record.h"
#include "core/service.h"
#include "online/social_response.h"

struct SocialUser {
    std::string SocialId, Name, FirstName, PhotoUrl, Email;
    void Describe(Members& m) {  // as her friends are kept: nothing needs their e-mail
        m("SocialId", SocialId)("Name", Name)("FirstName", FirstName)("PhotoUrl", PhotoUrl);
    }
};
struct GiftItem {
    std::string Id, SocialIdFrom, ItemType;  // a currency or a piece
    int Amount = 0;
    bool IsRequest = false;  // he would like to have it
    bool IsCanBack = false;  // she may send one back
    bool IsUsed = false;
    void Describe(Members& m) {
        m("Id", Id)("SocialIdFrom", SocialIdFrom)("ItemType", ItemType)("Amount", Amount);
        m("IsRequest", IsRequest)("IsCanBack", IsCanBack)("IsUsed", IsUsed);
    }
};
struct GiftSendRequestItem {
    std::string SocialIdTo, ItemType;
    int Amount = 0;
    bool IsRequest = false;  // she would like to have it herself
    int RequestId = 0;       // that it answers; a wish answers none
    bool IsCanBack = false;
};
enum class GiftSendStatus { Error, Cooldown, Created, Updated };  // Cooldown: he had one lately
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

// What she shows at Facebook, with her consent: its own window asks her.
struct FeedPost {
    std::string Link{}, Title{}, Description{}, Picture{};
};
struct AppRequest {
    std::string Message{}, Title{}, Data{};
    std::vector<std::string> To{}, Filters{}, Exclude{};  // without To she chooses among the others
    int Most = -1;                                        // that she may choose; -1: any number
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
    std::vector<GiftSendResponseItem> Items{};  // what became of each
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
    static bool IsLoggedIn();  // at Facebook, and the game knows where that is

    void GetSessionUserAsync(Later<const SessionUserResponse&> done);
    void GetFriendsAsync(Later<const GetFriendsResponse&> done);  // who play, too
    void InviteAsync(Later<const SocialResponse&> done);          // sends nothing, and says so
    void PostAsync(const FeedPost& post, Later<const SpamSocialResponse&> done);
    void PostAsync(const AppRequest& request, Later<const SpamSocialResponse&> done);

    void GiftGetAsync(Later<const GiftGetResponse&> done);  // that wait for her
    void GiftConsumeAsync(const std::vector<std::string>& ids, Later<const GiftConsumeResponse&> done);
    // Facebook tells her friends, and then the server has them.
    void GiftSendAsync(const std::vector<GiftSendRequestItem>& gifts, const AppRequest& told,
                       Later<const GiftSendResponse&> done);

    // How far she is in a world, and how far her friends are. Where nobody answers, an older answer has to do.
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
