// The social service on the device: who the player is, her friends, what they give each other, and how they compare. A
// class each, and every member is one native call; what takes time comes back as a reply (quor_replies.h).
//
//     QUORSDK::QuorContactsManager::UpdateFacebook({this, [](const std::string& error) { ... }});
//
// An error that is "" means that it worked.
#pragma once
#include "bridge/quor_replies.h"

namespace QUORSDK {
struct QuorUser {
    static constexpr std::string_view kName = "QuorUser";
    bool isGuest = false;
    Text displayName, realName, username, email, birthdate, quorId, facebookId, googlePlusId, thirdPartyId, gender,
        pictureURL;
    static constexpr auto kParts =
        std::tuple(&QuorUser::isGuest, &QuorUser::displayName, &QuorUser::realName, &QuorUser::username,
                   &QuorUser::email, &QuorUser::birthdate, &QuorUser::quorId, &QuorUser::facebookId,
                   &QuorUser::googlePlusId, &QuorUser::thirdPartyId, &QuorUser::gender, &QuorUser::pictureURL);
};
struct QuorMergeUser : QuorUser {
    Text selectedAppDataKey;
    static constexpr auto kLast = &QuorMergeUser::selectedAppDataKey;
};
struct QuorUserChanges {
    static constexpr std::string_view kName = "QuorUserChanges";
    Text displayName, realName, email, birthdate, gender;
    static constexpr auto kParts =
        std::tuple(&QuorUserChanges::displayName, &QuorUserChanges::realName, &QuorUserChanges::email,
                   &QuorUserChanges::birthdate, &QuorUserChanges::gender);
};
struct QuorContact {
    static constexpr std::string_view kName = "QuorContact";
    std::optional<QuorUser> user;
    bool isEmail = false, isQuorSocial = false, isFacebook = false, isGooglePlus = false;
    TextMap externalIds;
    Text displayName, pictureURL, thirdPartySource, key;
    static constexpr auto kParts =
        std::tuple(&QuorContact::user, &QuorContact::isEmail, &QuorContact::isQuorSocial, &QuorContact::isFacebook,
                   &QuorContact::isGooglePlus, &QuorContact::externalIds, &QuorContact::displayName,
                   &QuorContact::pictureURL, &QuorContact::thirdPartySource, &QuorContact::key);
    static constexpr auto kSent = std::tuple(&QuorContact::key, &QuorContact::displayName, &QuorContact::pictureURL);
};
struct QuorGiftType {
    static constexpr std::string_view kName = "QuorGiftType";
    Text typeId, typeKey, name;
    bool canRequest = false, canGift = false;
    static constexpr auto kParts = std::tuple(&QuorGiftType::typeId, &QuorGiftType::typeKey, &QuorGiftType::name,
                                              &QuorGiftType::canRequest, &QuorGiftType::canGift);
};
struct QuorGift {
    static constexpr std::string_view kName = "QuorGift";
    Text giftId, giftTypeKey, source;
    bool isFromGift = false, isFromRequest = false;
    Text timeSent;
    QuorGiftType giftType;
    std::optional<QuorUser> sender;
    Text senderQuorId;
    static constexpr auto kParts = std::tuple(&QuorGift::giftId, &QuorGift::giftTypeKey, &QuorGift::source,
                                              &QuorGift::isFromGift, &QuorGift::isFromRequest, &QuorGift::timeSent,
                                              &QuorGift::giftType, &QuorGift::sender, &QuorGift::senderQuorId);
};
struct QuorGiftRequest {
    static constexpr std::string_view kName = "QuorGiftRequest";
    Text requestId;
    std::optional<QuorGiftType> giftType;
    Text giftTypeKey;
    std::optional<QuorUser> requester;
    Text timeSent, requesterQuorId;
    static constexpr auto kParts =
        std::tuple(&QuorGiftRequest::requestId, &QuorGiftRequest::giftType, &QuorGiftRequest::giftTypeKey,
                   &QuorGiftRequest::requester, &QuorGiftRequest::timeSent, &QuorGiftRequest::requesterQuorId);
};
struct QuorLeaderboard {
    static constexpr std::string_view kName = "QuorLeaderboard";
    Text name, key, desc;
    FloatOrError sorter;
    bool isAscending = false;
    FloatOrError highScore, friendsPosition, globalPosition;
    static constexpr auto kParts =
        std::tuple(&QuorLeaderboard::name, &QuorLeaderboard::key, &QuorLeaderboard::desc, &QuorLeaderboard::sorter,
                   &QuorLeaderboard::isAscending, &QuorLeaderboard::highScore, &QuorLeaderboard::friendsPosition,
                   &QuorLeaderboard::globalPosition);
};
struct QuorScore {
    static constexpr std::string_view kName = "QuorScore";
    float score = 0, position = 0;
    Text userDisplayName, userPictureUrl, userQuorId;
    static constexpr auto kParts = std::tuple(&QuorScore::score, &QuorScore::position, &QuorScore::userDisplayName,
                                              &QuorScore::userPictureUrl, &QuorScore::userQuorId);
};
struct QuorAchievement {
    static constexpr std::string_view kName = "QuorAchievement";
    bool isUnlocked = false;
    Text achievementDescription, name, key, imageURL;
    static constexpr auto kParts =
        std::tuple(&QuorAchievement::isUnlocked, &QuorAchievement::achievementDescription, &QuorAchievement::name,
                   &QuorAchievement::key, &QuorAchievement::imageURL);
};
struct QuorAppDataKeyUserPair {
    static constexpr std::string_view kName = "QuorAppDataKeyUserPair";
    Text quorId, appDataKey;
    static constexpr auto kParts = std::tuple(&QuorAppDataKeyUserPair::quorId, &QuorAppDataKeyUserPair::appDataKey);
};
struct QuorShareRequest {
    static constexpr std::string_view kName = "QuorShareRequest";
    Text pluginKeyName;
    Texts requestIds, userIds;
    static constexpr auto kParts =
        std::tuple(&QuorShareRequest::pluginKeyName, &QuorShareRequest::requestIds, &QuorShareRequest::userIds);
};

struct QuorConstants {  // networks that accounts can be connected to
    static constexpr auto CONNECT_PLUGIN_FACEBOOK = "Facebook", CONNECT_PLUGIN_GPLUS = "Google+",
                          CONNECT_PLUGIN_TWITTER = "Twitter";
};
enum class QuorCALState { Enabled, NoPermission, OptedOut, None };  // whether another game's sign-in counts here
enum class QuorContactsFilter { IncludeAll, IncludeOnlyUsingApp, ExcludeUsingApp };
enum class QuorConnectControllerState { Disabled, Connected, Connecting, Disconnected, Disconnecting };
enum class QuorConnectFriendsControllerState { NotDownloaded, Downloading, Downloaded };

// The last text is the error.
inline constexpr Reply<std::string, std::string> kAccessToken{"ParseQuorAccessTokenCallback"};
inline constexpr Reply<bool, bool, std::string> kAccountExists{
    "ParseQuorAccountExistsCallback"};  // , and has a password
inline constexpr Reply<std::vector<QuorUser>, std::string> kUsers{"ParseQuorUsersCallback"};
inline constexpr Reply<bool, std::string> kReadiness{"ParseQuorReadinessCallback"};
inline constexpr Reply<std::vector<QuorContact>, std::string> kContacts{"ParseQuorContactsCallback"};
inline constexpr Reply<std::vector<QuorShareRequest>, std::string> kShareRequests{"ParseQuorShareRequestCallback"};
inline constexpr Reply<Texts, std::string> kIdentities{"ParseQuorIdentitiesCallback"};
inline constexpr Reply<Texts, Texts, std::string> kGiftResult{
    "ParseQuorGiftResultCallback"};  // who got it, and who didn't
inline constexpr Reply<Texts> kUserChanged{"ParseQuorUserChangedCallback", true};
inline constexpr Reply<std::string> kScene{"ParseQuorSceneCallback"};
inline constexpr Reply<QuorMergeUser> kMergePolicy{"ParseQuorMergePolicyCallback", true};
inline constexpr Reply<Text> kCALEvent{"ParseOstrivanCALListener"};
inline constexpr Reply<QuorConnectControllerState> kConnectState{"ParseQuorConnectControllerCallback", true};
inline constexpr Reply<QuorConnectFriendsControllerState> kFriendsState{"ParseQuorConnectFriendsControllerCallback",
                                                                        true};
// Selected, rejected and unresolved keys.
inline constexpr Reply<std::string, Texts> kKeyStateChange{"ParseAppDataKeyStateChange", true};
inline constexpr Reply<std::string, Texts, Texts, std::string> kKeyState{"ParseAppDataKeyStateCallback"};
inline constexpr Reply<std::string, std::string> kKeySelected{"ParseAppDataKeySelectedCallback"};
inline constexpr Reply<Texts, std::string> kKeys{"ParseAppDataKeyKeysCallback"};
inline constexpr Reply<std::string, std::string> kKey{"ParseAppDataKeyCallback"};
inline constexpr Reply<std::vector<QuorAppDataKeyUserPair>, std::string> kKeySet{"ParseAppDataKeySetCallback"};

using Name = const std::string&;

// The service itself.
struct QuorSocial : QuorManager {
    static void OnStart() { Call("QuorSocialOnStart"); }
    static void OnStop() { Call("QuorSocialOnStop"); }
    static bool IsInitialized() { return Call<bool>("QuorSocialIsInitialized"); }
    static bool IsLoggedIn() { return Call<bool>("QuorSocialIsLoggedIn"); }
    static bool IsLoggedInAsGuest() { return Call<bool>("QuorSocialIsLoggedInAsGuest"); }
    static bool IsPersonalized() { return Call<bool>("QuorSocialIsPersonalized"); }
    static bool IsAuthenticated() { return Call<bool>("QuorSocialIsAuthenticated"); }
    static void LoginAsGuest(Completion done) { Do("QuorSocialLoginAsGuest", done); }
    static void LogOut(Completion done) { Do("QuorSocialLogOut", done); }
    static void LoginWith(Name plugin, Completion done) { Do("QuorSocialLoginWith", done, plugin); }
    static void ConnectTo(Name plugin, Completion done) { Do("QuorSocialConnectTo", done, plugin); }
    static void DisconnectFrom(Name plugin, Completion done) { Do("QuorSocialDisconnectFrom", done, plugin); }
    static bool IsPluginReady(Name plugin) { return Call<bool>("QuorSocialIsPluginReady", plugin); }
    static void CheckReadinessOf(Name plugin, Done<kReadiness> done) {
        Ask("QuorSocialCheckReadinessOf", kReadiness, done, plugin);
    }
    static QuorCALState GetCALState() {
        const auto state = Call<Text>("QuorSocialGetCALState");
        return state == "Enabled"        ? QuorCALState::Enabled
               : state == "NoPermission" ? QuorCALState::NoPermission
               : state == "OptedOut"     ? QuorCALState::OptedOut
                                         : QuorCALState::None;
    }
    static void NativeLog(Name tag, Name message) { Call("QuorSocialNativeLog", tag, message); }
    static Text VolatileQuorId() { return Call<Text>("QuorSocialVolatileQuorId"); }
    // Whether an account that meets another one becomes part of it. The policy may take its time to decide.
    using QuorMergePolicy = Later<const QuorMergeUser&, Later<bool>>;
    static void SetMergePolicy(const QuorMergePolicy& policy) {
        const Later<bool> decide(Always{[](bool merge) { Call("QuorSocialMergeDecision", QuorText::Write(merge)); }});
        Done<kMergePolicy> ask;
        if (policy) ask = Always{[policy, decide](const QuorMergeUser& user) { policy(user, decide); }};
        Ask("QuorSocialSetMergePolicy", kMergePolicy, ask);
    }
};
// What the maker of the service keeps in a class of its own.
struct QuorOstrivan : QuorStatics<QuorOstrivan> {
    static constexpr auto kClass = "co.quorsocial.tolm.OstrivanStatics";
    static void InitializeQuor(Completion done) { Ask("OstrivanInitialize", kCompletion, done); }
    static void EnableOstrivanMergePolicy() { Call("EnableOstrivanMergePolicy"); }
    static void ShowFindFriendsScene(Done<kScene> done) { Ask("OstrivanShowFindFriendsScene", kScene, done); }
    static void RegisterCALEventListener(Done<kCALEvent> listener) {
        Ask("QuorSocialRegisterCALEventListener", kCALEvent, listener);
    }
    static void CheckCrossAppLogin(Completion done) { Ask("QuorSocialCheckCrossAppLogin", kCompletion, done); }
};

struct QuorUsersManager : QuorManager {
    static QuorUser GetUserById(Name id) { return Get<QuorUser>("QuorUsersManagerGetUserById", id); }
    static void UpdateUserById(Name id, Completion done) { Do("QuorUsersManagerUpdateUserById", done, id); }
    static std::optional<QuorUser> Current() { return Get<std::optional<QuorUser>>("QuorUsersManagerCurrent"); }
    static void UpdateCurrent(Completion done) { Do("QuorUsersManagerUpdateCurrent", done); }
    static void PushUserChanges(const QuorUserChanges& changes, Completion done) {
        AskFrom("QuorUsersManagerPushUserChanges", kCompletion, done, QuorText::Write(changes));
    }
    static void PushChangesToCurrentUser(const QuorUser& user, Completion done) {
        const TextMap changes{{"displayName", user.displayName}, {"realName", user.realName},
                              {"username", user.username},       {"email", user.email},
                              {"gender", user.gender},           {"birthdate", user.birthdate}};
        AskFrom("QuorPushChangesToCurrentUser", kCompletion, done, QuorText::Write(changes));
    }
    static void PushProfilePicture(Name url, Completion done) {
        AskFrom("QuorUsersManagerPushProfilePicture", kCompletion, done, url);
    }
    // Hears what has changed, until the id that this answers is given back.
    static std::string AddCurrentUserObserver(Done<kUserChanged> observer) {
        return Ask("QuorUsersManagerAddCurrentUserObserver", kUserChanged, observer);
    }
    static void RemoveCurrentUserObserver(Name id) {
        Call("QuorUsersManagerRemoveCurrentUserObserver", id);
        QuorCallbackManager::DeleteCallback(id);
    }
    static void CheckAccountExists(Name email, Done<kAccountExists> done) {
        Ask("QuorUsersManagerCheckAccountExists", kAccountExists, done, email);
    }
    static void CheckThirdPartyAccountExists(Name email, Done<kAccountExists> done) {
        Ask("QuorUsersManagerCheckThirdPartyAccountExists", kAccountExists, done, email);
    }
    static void FetchAccessToken(Done<kAccessToken> done) {
        Ask("QuorUsersManagerFetchAccessToken", kAccessToken, done);
    }
    static void FetchRandomUsersForApplication(Done<kUsers> done) {
        Ask("QuorUsersManagerFetchRandomUsersForApplication", kUsers, done);
    }
    static void FetchRandomUsersForApplication2(Name app, Done<kUsers> done) {
        Ask("QuorUsersManagerFetchRandomUsersForApplication2", kUsers, done, app);
    }
    static void FetchRandomUsersForApplication3(Name app, float without_contacts, float most, Done<kUsers> done) {
        Ask("QuorUsersManagerFetchRandomUsersForApplication3", kUsers, done, app, without_contacts, most);
    }
    static void FetchAllIdentities(Done<kIdentities> done) {
        Ask("QuorUsersManagerFetchAllIdentities", kIdentities, done);
    }
    static void FetchIdentitiesForApplication(Done<kIdentities> done) {
        Ask("QuorUsersManagerFetchIdentitiesForApplication", kIdentities, done);
    }
};

// The lists are those of the latest update.
struct QuorContactsManager : QuorManager {
    using List = std::vector<QuorContact>;
    static List All() { return Get<List>("QuorContactsManagerAll"); }
    static void UpdateAll(Completion done) { Do("QuorContactsManagerUpdateAll", done); }
    static List AllUsingThisApplication() { return Get<List>("QuorContactsManagerAllUsingThisApplication"); }
    static void UpdateAllUsingThisApplication(Completion done) {
        Do("QuorContactsManagerUpdateAllUsingThisApplication", done);
    }
    static List Facebook() { return Get<List>("QuorContactsManagerFacebook"); }
    static void UpdateFacebook(Completion done) { Do("QuorContactsManagerUpdateFacebook", done); }
    static List GetAllUsingApplication(Name app) { return Get<List>("QuorContactsManagerGetAllUsingApplication", app); }
    static void UpdateAllUsingApplication(Name app, Completion done) {
        Do("QuorContactsManagerUpdateAllUsingApplication", done, app);
    }
    static void AddContactsByUsername(Name names, Completion done) {
        Do("QuorContactsManagerAddContactsByUsername", done, names);
    }
    static void DeleteContact(Name user, Completion done) { Do("QuorContactsManagerDeleteContact", done, user); }
    static void FetchAllExternal(QuorContactsFilter filter, Done<kContacts> done) {
        Ask("QuorContactsManagerFetchAllExternal", kContacts, done, static_cast<float>(filter));
    }
    static void FetchExternalFrom(Name plugin, QuorContactsFilter filter, Done<kContacts> done) {
        Ask("QuorContactsManagerFetchExternalFrom", kContacts, done, plugin, static_cast<float>(filter));
    }
};

struct QuorGiftsManager : QuorManager {
    static QuorGiftType GetGiftTypeByKey(Name key) {
        return Get<QuorGiftType>("QuorGiftsManagerGetGiftTypeByKey", key);
    }
    static std::vector<QuorGiftType> GiftTypes() { return Get<std::vector<QuorGiftType>>("QuorGiftsManagerGiftTypes"); }
    static void UpdateGiftTypes(Completion done) { Do("QuorGiftsManagerUpdateGiftTypes", done); }
    static QuorGift GetGiftById(Name id) { return Get<QuorGift>("QuorGiftsManagerGetGiftById", id); }
    static std::vector<QuorGift> Gifts() { return Get<std::vector<QuorGift>>("QuorGiftsManagerGifts"); }
    static void UpdateGifts(Completion done) { Do("QuorGiftsManagerUpdateGifts", done); }
    static void AcceptGiftId(Name id, Completion done) { Do("QuorGiftsManagerAcceptGiftId", done, id); }
    static void RejectGiftById(Name id, Completion done) { Do("QuorGiftsManagerRejectGiftById", done, id); }
    static QuorGiftRequest GetGiftRequestById(Name id) {
        return Get<QuorGiftRequest>("QuorGiftsManagerGetGiftRequestById", id);
    }
    static std::vector<QuorGiftRequest> GiftRequests() {
        return Get<std::vector<QuorGiftRequest>>("QuorGiftsManagerGiftRequests");
    }
    static void UpdateGiftRequests(Completion done) { Do("QuorGiftsManagerUpdateGiftRequests", done); }
    static void GrantGiftRequestById(Name id, Completion done) { Do("QuorGiftsManagerGrantGiftRequestById", done, id); }
    static void IgnoreGiftRequestById(Name id, Completion done) {
        Do("QuorGiftsManagerIgnoreGiftRequestById", done, id);
    }
    static void SendGifts(Name type, const Texts& users, Done<kGiftResult> done) {
        Ask("QuorGiftsManagerSendGifts", kGiftResult, done, type, QuorText::Write(users));
    }
    static void SendGiftsToUsersWithKey(Name type_key, const Texts& users, Done<kGiftResult> done) {
        Ask("QuorGiftsManagerSendGiftsToUsersWithKey", kGiftResult, done, type_key, QuorText::Write(users));
    }
    static void RequestGiftWithKey(Name type_key, const Texts& users, Done<kGiftResult> done) {
        Ask("QuorGiftsManagerRequestGiftWithKey", kGiftResult, done, type_key, QuorText::Write(users));
    }
};

// Scores come in pages, and those around the player as so many above and below her.
struct QuorLeaderboardManager : QuorManager {
    using Scores = std::vector<QuorScore>;
    static std::vector<QuorLeaderboard> Leaderboards() {
        return Get<std::vector<QuorLeaderboard>>("QuorLeaderboardManagerLeaderboards");
    }
    static void UpdateLeaderboards(Completion done) { Do("QuorLeaderboardManagerUpdateLeaderboards", done); }
    static QuorLeaderboard GetLeaderboardByKey(Name key) {
        return Get<QuorLeaderboard>("QuorLeaderboardManagerGetLeaderboardByKey", key);
    }
    static void UpdateLeaderboardByKey(Name key, Completion done) {
        Do("QuorLeaderboardManagerUpdateLeaderboardByKey", done, key);
    }
    static void SubmitScoreByKey(Name key, float score, Completion done) {
        Do("QuorLeaderboardManagerSubmitScoreByKey", done, key, score);
    }
    static Scores GetGlobalScoresByKey(Name key, float page, float size) {
        return Get<Scores>("QuorLeaderboardManagerGetGlobalScoresByKey", key, page, size);
    }
    static void UpdateGlobalScoresByKey(Name key, float page, float size, Completion done) {
        Do("QuorLeaderboardManagerUpdateGlobalScoresByKey", done, key, page, size);
    }
    static Scores GetFriendsScoresByKey(Name key, float page, float size) {
        return Get<Scores>("QuorLeaderboardManagerGetFriendsScoresByKey", key, page, size);
    }
    static void UpdateFriendsScoresByKey(Name key, float page, float size, Completion done) {
        Do("QuorLeaderboardManagerUpdateFriendsScoresByKey", done, key, page, size);
    }
    static Scores GetMyGlobalScoresByKey(Name key, float size) {
        return Get<Scores>("QuorLeaderboardManagerGetMyGlobalScoresByKey", key, size);
    }
    static void UpdateMyGlobalScoresByKey(Name key, float size, Completion done) {
        Do("QuorLeaderboardManagerUpdateMyGlobalScoresByKey", done, key, size);
    }
    static Scores GetMyFriendsScoresByKey(Name key, float size) {
        return Get<Scores>("QuorLeaderboardManagerGetMyFriendsScoresByKey", key, size);
    }
    static void UpdateMyFriendsScoresByKey(Name key, float size, Completion done) {
        Do("QuorLeaderboardManagerUpdateMyFriendsScoresByKey", done, key, size);
    }
    static Scores GetMyGlobalScoresAdjacentByKey(Name key, float adjacent) {
        return Get<Scores>("QuorLeaderboardManagerGetMyGlobalScoresAdjacentByKey", key, adjacent);
    }
    static void UpdateMyGlobalScoresAdjacentByKey(Name key, float adjacent, Completion done) {
        Do("QuorLeaderboardManagerUpdateMyGlobalScoresAdjacentByKey", done, key, adjacent);
    }
    static Scores GetMyFriendsScoresAdjacentByKey(Name key, float adjacent) {
        return Get<Scores>("QuorLeaderboardManagerGetMyFriendsScoresAdjacentByKey", key, adjacent);
    }
    static void UpdateMyFriendsScoresAdjacentByKey(Name key, float adjacent, Completion done) {
        Do("QuorLeaderboardManagerUpdateMyFriendsScoresAdjacentByKey", done, key, adjacent);
    }
    static float GetHighScoreByKey(Name key) { return Get<float>("QuorLeaderboardManagerGetHighScoreByKey", key); }
    static float GetFriendsPositionByKey(Name key) {
        return Get<float>("QuorLeaderboardManagerGetFriendsPositionByKey", key);
    }
    static float GetGlobalPositionByKey(Name key) {
        return Get<float>("QuorLeaderboardManagerGetGlobalPositionByKey", key);
    }
};

struct QuorAchievementsManager : QuorManager {
    static QuorAchievement GetAchievementByKey(Name key) {
        return Get<QuorAchievement>("QuorAchievementsManagerGetAchievementByKey", key);
    }
    static std::vector<QuorAchievement> Achievements() {
        return Get<std::vector<QuorAchievement>>("QuorAchievementsManagerAchievements");
    }
    static void UpdateAchievements(Completion done) { Do("QuorAchievementsManagerUpdateAchievements", done); }
    static void UnlockAchievement(Name key, Completion done) {
        Do("QuorAchievementsManagerUnlockAchievement", done, key);
    }
};

// Under which of several keys an account keeps what games store there.
struct QuorAppDataKeysManager : QuorManager {
    static void SetStateObserver(Done<kKeyStateChange> observer) {
        AskFrom("QuorAppDataKeysManagerSetStateObserver", kKeyStateChange, observer);
    }
    static Text LastSelectedKey() { return Call<Text>("QuorAppDataKeysManagerLastSelectedKey"); }
    static void FetchCurrentState(Done<kKeyState> done) {
        AskFrom("QuorAppDataKeysManagerFetchCurrentState", kKeyState, done);
    }
    static void FetchAvailable(Done<kKeys> done) { AskFrom("QuorAppDataKeysManagerFetchAvailable", kKeys, done); }
    static void FetchSelected(Done<kKeySelected> done) {
        AskFrom("QuorAppDataKeysManagerFetchSelected", kKeySelected, done);
    }
    static void FetchUnresolved(Done<kKeys> done) { AskFrom("QuorAppDataKeysManagerFetchUnresolved", kKeys, done); }
    static void SelectKey(Name key, Completion done) {
        AskFrom("QuorAppDataKeysManagerSelectKey", kCompletion, done, key);
    }
    static void DeactivateKey(Name key, Completion done) {
        AskFrom("QuorAppDataKeysManagerDeactivateKey", kCompletion, done, key);
    }
    static void FetchUserKey(Name user, Done<kKey> done) {
        AskFrom("QuorAppDataKeysManagerFetchUserKey", kKey, done, user);
    }
    static void FetchUserKeySet(const Texts& users, Done<kKeySet> done) {
        AskFrom("QuorAppDataKeysManagerFetchUserKeySet", kKeySet, done, QuorText::Write(users));
    }
    static void FetchUserKeySetForContacts(Done<kKeySet> done) {
        AskFrom("QuorAppDataKeysManagerFetchUserKeySetForContacts", kKeySet, done);
    }
};

struct QuorSharingManager : QuorManager {
    using Contacts = std::vector<QuorContact>;
    static void PostToFacebook(Name text, Completion done) { Do("QuorSharingManagerPostToFacebook", done, text); }
    static void PostToFacebookWithImage(Name text, Name image, Completion done) {
        Do("QuorSharingManagerPostToFacebookWithImage", done, text, image);
    }
    static void PostToGooglePlus(Name text, Name image, Completion done) {
        Do("QuorSharingManagerPostToGooglePlus", done, text, image);
    }
    static void ShareWith(const Contacts& whom, Name subject, Name message, Done<kShareRequests> done) {
        Ask("QuorSharingManagerShareWith", kShareRequests, done, QuorText::Write(whom), subject, message);
    }
    static void ShareWithViaPlugin(const Contacts& whom, Name plugin, Name subject, Name message,
                                   Done<kShareRequests> done) {
        Ask("QuorSharingManagerShareWithViaPlugin", kShareRequests, done, QuorText::Write(whom), plugin, subject,
            message);
    }
    static Text GetExternalIdForShareInstall(Name app_url, Name source) {
        return Call<Text>("QuorSharingManagerGetExternalIdForShareInstall", app_url, source);
    }
};

// Connects the player to a network, or fetches her friends from there, and reports how far it is. Release ends it.
template <auto& reply>
class QuorPluginController : protected QuorManager {
public:
    void SetObserver(Done<reply> observer) { pid_ = Ask((name_ + "SetObserver").c_str(), reply, observer, plugin_); }
    void Release() {
        if (pid_.empty()) return;
        QuorCallbackManager::DeleteCallback(pid_);
        Tell("Delete");
    }

protected:
    QuorPluginController(std::string name, std::string plugin) : name_(std::move(name)), plugin_(std::move(plugin)) {
        Tell("ControllerWithPlugin");
    }
    void Tell(const char* what) const { Call((name_ + what).c_str(), plugin_); }

private:
    std::string name_, plugin_, pid_;
};
struct QuorConnectController : QuorPluginController<kConnectState> {
    explicit QuorConnectController(std::string plugin)
        : QuorPluginController("QuorConnectController", std::move(plugin)) {}
    void AttemptConnect() const { Tell("AttemptConnect"); }
    void AttemptDisconnect() const { Tell("AttemptDisconnect"); }
};
struct QuorConnectFriendsController : QuorPluginController<kFriendsState> {
    explicit QuorConnectFriendsController(std::string plugin)
        : QuorPluginController("QuorConnectFriendsController", std::move(plugin)) {}
    void AttemptGetFriends() const { Tell("AttemptGetFriends"); }
    void AttemptForgetFriends() const { Tell("AttemptForgetFriends"); }
};

// What the service knows of this game: a text for each key.
//     QuorSettings::Facebook::ApplicationId.Set("123");
struct QuorSetting : QuorManager {
    std::string_view name;
    explicit constexpr QuorSetting(std::string_view name) : name(name) {}
    Text Get() const { return Call<Text>("QuorSettingsGetSetting", std::string(name)); }
    void Set(Name value) const { Call("QuorSettingsSetSetting", std::string(name), value); }
};
struct QuorSettings {
    struct General {
        static constexpr QuorSetting ApplicationID{"QuorSettings.General.ApplicationID"},
            ServerURL{"QuorSettings.General.ServerURL"}, AutoSyncInterval{"QuorSettings.General.AutoSyncInterval"},
            AutoGuestLogin{"QuorSettings.General.AutoGuestLogin"},
            AutoCrossAppLogin{"QuorSettings.General.AutoCrossAppLogin"},
            AutoInstallConfigUpdates{"QuorSettings.General.AutoInstallConfigUpdates"},
            LogLevel{"QuorSettings.General.LogLevel"},
            AllowForceDisconnect{"QuorSettings.General.AllowForceDisconnect"},
            NetworkTimeout{"QuorSettings.General.NetworkTimeout"},
            PhoneContactsUpdateInterval{"QuorSettings.General.PhoneContactsUpdateInterval"},
            ConfigUpdateInterval{"QuorSettings.General.ConfigUpdateInterval"},
            DefaultNewUserName{"QuorSettings.General.DefaultNewUserName"},
            DefaultResourcesPath{"QuorSettings.General.DefaultResourcesPath"},
            ThirdPartySource{"QuorSettings.General.ThirdPartySource"},
            AutoSendGiftOnGrantedRequest{"QuorSettings.General.AutoSendGiftOnGrantedRequest"},
            SceneServerHost{"QuorSettings.General.SceneServerHost"};
    };
    struct WelcomeBackToast {
        static constexpr QuorSetting ShowOnAppStartup{"QuorSettings.WelcomeBackToast.ShowOnAppStartup"},
            ShowOnAuthentication{"QuorSettings.WelcomeBackToast.ShowOnAuthentication"},
            ShowOnPersonalization{"QuorSettings.WelcomeBackToast.ShowOnPersonalization"};
    };
    struct Facebook {
        static constexpr QuorSetting AutoUpdateContactsOnConnect{"QuorSettings.Facebook.AutoUpdateContactsOnConnect"},
            ContactsUpdateInterval{"QuorSettings.Facebook.ContactsUpdateInterval"},
            ApplicationId{"QuorSettings.Facebook.ApplicationId"},
            ReadPermissions{"QuorSettings.Facebook.ReadPermissions"},
            AlwaysUseLiveContacts{"QuorSettings.Facebook.AlwaysUseLiveContacts"},
            UseGraphAPIv1{"QuorSettings.Facebook.UseGraphAPIv1"};
    };
    struct Twitter {
        static constexpr QuorSetting ConsumerKey{"QuorSettings.Twitter.ConsumerKey"},
            ConsumerSecret{"QuorSettings.Twitter.ConsumerSecret"}, CallbackURL{"QuorSettings.Twitter.CallbackURL"},
            AllowWebAuthFallback{"QuorSettings.Twitter.AllowWebAuthFallback"};
    };
    struct GooglePlus {
        static constexpr QuorSetting AutoUpdateContactsOnConnect{"QuorSettings.GooglePlus.AutoUpdateContactsOnConnect"},
            ContactsUpdateInterval{"QuorSettings.GooglePlus.ContactsUpdateInterval"},
            ClientID{"QuorSettings.GooglePlus.ClientID"}, ShareContentURL{"QuorSettings.GooglePlus.ShareContentURL"};
    };
    struct IOS {
        static constexpr QuorSetting InitGameCenterOnStartUp{"QuorSettings.IOS.InitGameCenterOnStartUp"},
            BundleName{"QuorSettings.IOS.BundleName"}, UseIDFAForDeviceID{"QuorSettings.IOS.UseIDFAForDeviceID"};
    };
};
}  // namespace QUORSDK
