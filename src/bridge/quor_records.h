// Records of the social service on the device, in the text format of quor_text.h. Parts() lists the members in the
// order of the text. If a record has Sent(), the game writes only the members listed there. If it has Last(), the text
// ends with one more member, which the game reads but never writes.
#pragma once
#include "bridge/quor_text.h"

namespace QUORSDK {
struct QuorUser {
    static constexpr std::string_view kName = "QuorUser";
    bool isGuest = false;
    Text displayName, realName, username, email, birthdate, quorId, facebookId, googlePlusId, thirdPartyId, gender,
        pictureURL;
    auto Parts() {
        return std::tie(isGuest, displayName, realName, username, email, birthdate, quorId, facebookId, googlePlusId,
                        thirdPartyId, gender, pictureURL);
    }
};
struct QuorMergeUser : QuorUser {
    Text selectedAppDataKey;
    Text& Last() { return selectedAppDataKey; }
};
struct OstrivanSignUpData {
    static constexpr std::string_view kName = "OstrivanSignUpData";
    bool acceptedNewsletter = false, passedCoppaCheck = false;
    Text birthYear;
    auto Parts() { return std::tie(acceptedNewsletter, passedCoppaCheck, birthYear); }
};
struct QuorUserChanges {
    static constexpr std::string_view kName = "QuorUserChanges";
    Text displayName, realName, email, birthdate, gender;
    auto Parts() { return std::tie(displayName, realName, email, birthdate, gender); }
};
struct QuorContact {
    static constexpr std::string_view kName = "QuorContact";
    std::optional<QuorUser> user;
    bool isEmail = false, isQuorSocial = false, isFacebook = false, isGooglePlus = false;
    TextMap externalIds;
    Text displayName, pictureURL, thirdPartySource, key;
    auto Parts() {
        return std::tie(user, isEmail, isQuorSocial, isFacebook, isGooglePlus, externalIds, displayName, pictureURL,
                        thirdPartySource, key);
    }
    auto Sent() { return std::tie(key, displayName, pictureURL); }
};
struct QuorContactGiftResult {
    static constexpr std::string_view kName = "QuorContactGiftResult";
    Text pluginKeyName;
    Texts externalIds;
    auto Parts() { return std::tie(pluginKeyName, externalIds); }
};
struct QuorGiftType {
    static constexpr std::string_view kName = "QuorGiftType";
    Text typeId, typeKey, name;
    bool canRequest = false, canGift = false;
    auto Parts() { return std::tie(typeId, typeKey, name, canRequest, canGift); }
};
struct QuorGift {
    static constexpr std::string_view kName = "QuorGift";
    Text giftId, giftTypeKey, source;
    bool isFromGift = false, isFromRequest = false;
    Text timeSent;
    QuorGiftType giftType;
    std::optional<QuorUser> sender;
    Text senderQuorId;
    auto Parts() {
        return std::tie(giftId, giftTypeKey, source, isFromGift, isFromRequest, timeSent, giftType, sender,
                        senderQuorId);
    }
};
struct QuorGiftRequest {
    static constexpr std::string_view kName = "QuorGiftRequest";
    Text requestId;
    std::optional<QuorGiftType> giftType;
    Text giftTypeKey;
    std::optional<QuorUser> requester;
    Text timeSent, requesterQuorId;
    auto Parts() { return std::tie(requestId, giftType, giftTypeKey, requester, timeSent, requesterQuorId); }
};
struct QuorLeaderboard {
    static constexpr std::string_view kName = "QuorLeaderboard";
    Text name, key, desc;
    FloatOrError sorter;
    bool isAscending = false;
    FloatOrError highScore, friendsPosition, globalPosition;
    auto Parts() { return std::tie(name, key, desc, sorter, isAscending, highScore, friendsPosition, globalPosition); }
};
struct QuorScore {
    static constexpr std::string_view kName = "QuorScore";
    float score = 0, position = 0;
    Text userDisplayName, userPictureUrl, userQuorId;
    auto Parts() { return std::tie(score, position, userDisplayName, userPictureUrl, userQuorId); }
};
struct QuorLeaderboardView {  // Scores, and the query that returned them.
    static constexpr std::string_view kName = "QuorLeaderboardView";
    Text leaderboardKey, qUsername;
    float qAdjacent = 0, qLimit = 0, qOffset = 0, qIsFriends = 0;
    std::vector<QuorScore> scores;
    auto Parts() { return std::tie(leaderboardKey, qUsername, qAdjacent, qLimit, qOffset, qIsFriends, scores); }
};
struct QuorAchievement {
    static constexpr std::string_view kName = "QuorAchievement";
    bool isUnlocked = false;
    Text achievementDescription, name, key, imageURL;
    auto Parts() { return std::tie(isUnlocked, achievementDescription, name, key, imageURL); }
};
struct QuorAppDataKeyUserPair {
    static constexpr std::string_view kName = "QuorAppDataKeyUserPair";
    Text quorId, appDataKey;
    auto Parts() { return std::tie(quorId, appDataKey); }
};
struct QuorShareRequest {
    static constexpr std::string_view kName = "QuorShareRequest";
    Text pluginKeyName;
    Texts requestIds, userIds;
    auto Parts() { return std::tie(pluginKeyName, requestIds, userIds); }
};
}  // namespace QUORSDK
