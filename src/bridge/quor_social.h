// All calls to the social service on the device: the player's account, friends, gifts, scores and achievements.
// quor_replies.h explains how they are declared. The game itself doesn't use them: players sign in with kvoQuor
// (facades.h), and the game's server stores the gifts (online/social.h).
//
//     QUORSDK::QuorContactsManager::UpdateFacebook({this, [](const std::string& error) { ... }});
#pragma once
#include "bridge/facades.h"
#include "bridge/quor_records.h"
#include "bridge/quor_replies.h"

namespace QUORSDK {
using Id = std::string;
using Key = std::string;  // A fixed name, such as "Facebook". Ids are created by the service.
template <class T>
using List = std::vector<T>;

struct QuorConstants {  // Social networks that an account can be connected to.
    // Pass these as the network argument of calls such as LoginWith. ToNative sends a string
    // unchanged, so this spelling is what the service receives.
    static constexpr auto CONNECT_PLUGIN_FACEBOOK = "Facebook", CONNECT_PLUGIN_GPLUS = "Google+",
                          CONNECT_PLUGIN_TWITTER = "Twitter";
};
// Cross-app login: players who are signed in to another game of the publisher are signed in here, too.
enum class QuorCALState { Enabled, NoPermission, OptedOut, None };
enum class QuorCallbackResult { Successful, Canceled, Error };
enum class QuorLoginStatus { LoggedIn, LoggedOut, LoginError };
// ToNative sends an enum as a float with its position: IncludeAll as 0, IncludeOnlyUsingApp as 1,
// ExcludeUsingApp as 2. Reordering the values would change what a call asks for, without a compile
// error.
enum class QuorContactsFilter { IncludeAll, IncludeOnlyUsingApp, ExcludeUsingApp };
enum class QuorConnectControllerState { Disabled, Connected, Connecting, Disconnected, Disconnecting };
enum class QuorConnectFriendsControllerState { NotDownloaded, Downloading, Downloaded };

// Types of responses: the name of the method that receives the response, then the types of the response's parts. A
// std::string at the end is the error message, empty on success.
using Completion = Reply<"ParseQuorCompletionCallback", std::string>;
using AccessToken = Reply<"ParseQuorAccessTokenCallback", std::string, std::string>;
// Parts: whether the account exists, whether it has a password, error.
using AccountExists = Reply<"ParseQuorAccountExistsCallback", bool, bool, std::string>;
using Users = Reply<"ParseQuorUsersCallback", List<QuorUser>, std::string>;
using UserChanged = News<"ParseQuorUserChangedCallback", Texts>;
using Identities = Reply<"ParseQuorIdentitiesCallback", Texts, std::string>;
using Readiness = Reply<"ParseQuorReadinessCallback", bool, std::string>;
using MergeQuestion = News<"ParseQuorMergePolicyCallback", QuorMergeUser>;
using CALEvent = Reply<"ParseOstrivanCALListener", Text>;
using SceneClosed = Reply<"ParseQuorSceneCallback", std::string>;
using Contacts = Reply<"ParseQuorContactsCallback", List<QuorContact>, std::string>;
// Parts: users who got the gift, users who didn't, error.
using GiftResult = Reply<"ParseQuorGiftResultCallback", Texts, Texts, std::string>;
using ShareRequests = Reply<"ParseQuorShareRequestCallback", List<QuorShareRequest>, std::string>;
using ConnectState = News<"ParseQuorConnectControllerCallback", QuorConnectControllerState>;
using FriendsState = News<"ParseQuorConnectFriendsControllerCallback", QuorConnectFriendsControllerState>;
// Parts: selected key, unresolved keys.
using KeyStateChange = News<"ParseAppDataKeyStateChange", std::string, Texts>;
// Parts: selected key, rejected keys, unresolved keys, error.
using KeyState = Reply<"ParseAppDataKeyStateCallback", std::string, Texts, Texts, std::string>;
using KeySelected = Reply<"ParseAppDataKeySelectedCallback", std::string, std::string>;
using Keys = Reply<"ParseAppDataKeyKeysCallback", Texts, std::string>;
using KeyOfUser = Reply<"ParseAppDataKeyCallback", std::string, std::string>;
using KeysOfUsers = Reply<"ParseAppDataKeySetCallback", List<QuorAppDataKeyUserPair>, std::string>;
// The service can also send these responses, though none of the calls below requests them. To receive one:
//     const auto id = QuorCallbackManager::SetCallback<UserFound>({this, &Friends::OnUser});
using UserFound = Reply<"ParseQuorUserCallback", std::optional<QuorUser>, std::string>;
using LoggedIn = Reply<"ParseQuorLoginCallback", bool, std::string>;
using LoginStatus = ToAll<"ParseQuorLoginStatusCallback", QuorLoginStatus, std::string>;
using Connected = Reply<"ParseQuorConnectCallback", bool, std::string>;
// Parts: whether the player is still logged in, error.
using Disconnected = Reply<"ParseQuorDisconnectCallback", bool, std::string>;
using PluginShareRequest = Reply<"ParseQuorPluginShareRequestCallback", QuorShareRequest, std::string>;
using GiftKey = Reply<"ParseQuorGiftKeyCallback", std::string, std::string>;
using ContactGiftResults = Reply<"ParseQuorContactGiftResultsCallback", List<QuorGiftRequest>, std::string>;
using GiftAndShareResults =
    Reply<"ParseQuorGiftAndShareResultsCallback", List<QuorShareRequest>, List<QuorContactGiftResult>, std::string>;
// Parts: whether connected, third-party id, error.
using ThirdParty = Reply<"ParseQuorThirdPartyCallback", bool, std::string, std::string>;
// Parts: gift key, request, error.
using GiftContent = Reply<"ParseQuorGiftContentCallback", std::string, std::string, std::string>;
using SignedUp =
    Reply<"ParseOstrivanSignUpCallback", QuorCallbackResult, std::optional<OstrivanSignUpData>, std::string>;

// Login, social networks, merged accounts, and the service's own screens.
struct QuorSocial {
    static constexpr Get<void()> OnStart{"QuorSocialOnStart"}, OnStop{"QuorSocialOnStop"};
    // bool and void results come straight from the native call, while other types are fetched as
    // text and parsed by QuorText::Read. The native methods named here must therefore return a
    // real boolean.
    static constexpr Get<bool()> IsInitialized{"QuorSocialIsInitialized"}, IsLoggedIn{"QuorSocialIsLoggedIn"},
        IsLoggedInAsGuest{"QuorSocialIsLoggedInAsGuest"}, IsPersonalized{"QuorSocialIsPersonalized"},
        IsAuthenticated{"QuorSocialIsAuthenticated"};
    // An empty callback is allowed: the service then gets the id NO_CALLBACK, and OnReply drops a
    // response with that id without a warning. Otherwise the callback is erased just before it
    // runs.
    static constexpr Ask<Completion()> LoginAsGuest{"QuorSocialLoginAsGuest"}, LogOut{"QuorSocialLogOut"};
    // For LoginWith, the native arguments are the network, "QuorSocialManager",
    // "ParseQuorCompletionCallback" and the callback's id, in this order.
    static constexpr Ask<Completion(Key network)> LoginWith{"QuorSocialLoginWith"}, ConnectTo{"QuorSocialConnectTo"},
        DisconnectFrom{"QuorSocialDisconnectFrom"};
    static constexpr Get<bool(Key network)> IsPluginReady{"QuorSocialIsPluginReady"};
    static constexpr Ask<Readiness(Key network)> CheckReadinessOf{"QuorSocialCheckReadinessOf"};
    static constexpr Get<void(std::string tag, std::string message)> NativeLog{"QuorSocialNativeLog"};
    static constexpr Get<Text()> VolatileQuorId{"QuorSocialVolatileQuorId"};
    // The state comes back as a name, not a number, so the enum can be reordered freely. An absent
    // or unknown name gives None, so a misspelled literal here would go unnoticed.
    static QuorCALState GetCALState() {
        const auto state = Get<Text()>{"QuorSocialGetCALState"}();
        return state == "Enabled"        ? QuorCALState::Enabled
               : state == "NoPermission" ? QuorCALState::NoPermission
               : state == "OptedOut"     ? QuorCALState::OptedOut
                                         : QuorCALState::None;
    }
    // The policy decides whether two accounts are merged into one. Its arguments are the other account, and a callback
    // for the decision, which may be called later.
    using QuorMergePolicy = Later<const QuorMergeUser&, Later<bool>>;
    // The service sends a MergeQuestion, the policy receives the other account, and its answer
    // goes back through QuorSocialMergeDecision. MergeQuestion is a News type, so the policy stays
    // registered for later questions.
    static void SetMergePolicy(const QuorMergePolicy& policy) {
        const Later<bool> decide(Always{Get<void(bool)>{"QuorSocialMergeDecision"}});
        MergeQuestion::Callback ask;
        // The lambda holds copies of policy and decide, since it runs after this function has
        // returned. Without a policy, `ask` stays empty, and the service is still called, with the
        // id NO_CALLBACK.
        if (policy) ask = Always{[policy, decide](const QuorMergeUser& user) { policy(user, decide); }};
        Ask<MergeQuestion()>{"QuorSocialSetMergePolicy"}(ask);
    }

    // kAskerLast is the default, but it has to be written out here: the initializers are matched
    // by position, and `of` comes after `asker`.
    static constexpr Ask<Completion()> InitializeQuor{"OstrivanInitialize", kAskerLast, kMakersStatics},
        CheckCrossAppLogin{"QuorSocialCheckCrossAppLogin", kAskerLast, kMakersStatics};
    // EnableDefaultMergePolicy is a copy of EnableOstrivanMergePolicy, so both names call the same
    // native method. For a Get, the native class is the second initializer, as it has no `asker`.
    static constexpr Get<void()> EnableOstrivanMergePolicy{"EnableOstrivanMergePolicy", kMakersStatics},
        EnableDefaultMergePolicy = EnableOstrivanMergePolicy;
    static void ShowFindFriendsScene(SceneClosed::Callback done = {}) {
        if (!done) done = Always{[] {}};  // The service requires a callback.
        Ask<SceneClosed()>{"OstrivanShowFindFriendsScene", kAskerLast, kMakersStatics}(done);
    }
    static void ShowFindFriendsScreen(const SceneClosed::Callback& done = {}) { ShowFindFriendsScene(done); }
    static constexpr Ask<CALEvent()> RegisterCALEventListener{"QuorSocialRegisterCALEventListener", kAskerLast,
                                                              kMakersStatics};

    // Deprecated: these functions open the publisher's own screens instead (kvoQuor), and never call the callback.
    static void ShowLoginScene(const SignedUp::Callback& = {}) {
        LogBook::Warning(
            "WARNING - QuorSocial.OstrivanShowLoginScene() is deprecated with this version of the KVO SDK. "
            "Using kvoQuor.presentSignIn() instead. ");
        KVOSDK::kvoQuor::presentSignIn();
    }
    static void ShowAccountInfoScene(const SignedUp::Callback& = {}) {
        LogBook::Warning(
            "WARNING - QuorSocial.ShowAccountInfoScene() is deprecated with this version of the KVO SDK. "
            "Please use kvoQuor.presentProfile() instead");
        KVOSDK::kvoQuor::presentProfile();
    }
    static void ShowSignUpEmailScene(const SignedUp::Callback& = {}) {
        LogBook::Warning(
            "WARNING - QuorSocial.OstrivanShowSignUpEmailScene() is deprecated with this version of the "
            "KVO SDK. Please use kvoQuor.presentSignIn() instead");
        KVOSDK::kvoQuor::presentSignIn();
    }

    // Both functions take the error message of a response, and return true if it isn't empty.
    static bool HasError(const Text& error) { return error && !error->empty(); }
    static bool LogError(const Text& error) {
        if (HasError(error)) LogBook::Warning(*error);
        return HasError(error);
    }
};

// Get calls return data at once, Ask calls only a callback id. A Completion response carries just
// an error, so after UpdateCurrent, the user has to be read with Current.
struct QuorUsersManager {
    static constexpr Get<QuorUser(Id user)> GetUserById{"QuorUsersManagerGetUserById"};
    static constexpr Ask<Completion(Id user)> UpdateUserById{"QuorUsersManagerUpdateUserById"};
    static constexpr Get<std::optional<QuorUser>()> Current{"QuorUsersManagerCurrent"};
    static constexpr Ask<Completion()> UpdateCurrent{"QuorUsersManagerUpdateCurrent"};
    // kAskerFirst puts "QuorSocialManager", the receiving method and the id before the changes.
    // This must match the parameter order of the native method, which the C++ compiler can't
    // check.
    static constexpr Ask<Completion(QuorUserChanges)> PushUserChanges{"QuorUsersManagerPushUserChanges", kAskerFirst};
    static constexpr Ask<Completion(std::string url)> PushProfilePicture{"QuorUsersManagerPushProfilePicture",
                                                                         kAskerFirst};
    // Sends all six fields each time, changed or not. Start from a full record, such as the one
    // from Current, as fields left blank are sent, too.
    static void PushChangesToCurrentUser(const QuorUser& user, const Completion::Callback& done) {
        constexpr Ask<Completion(TextMap)> kPush{"QuorPushChangesToCurrentUser", kAskerFirst};
        kPush({{"displayName", user.displayName},
               {"realName", user.realName},
               {"username", user.username},
               {"email", user.email},
               {"gender", user.gender},
               {"birthdate", user.birthdate}},
              done);
    }
    static constexpr Ask<UserChanged()> AddCurrentUserObserver{"QuorUsersManagerAddCurrentUserObserver"};
    // `pid`: the id that AddCurrentUserObserver returned.
    static void RemoveCurrentUserObserver(const std::string& pid) {
        constexpr Get<void(std::string)> kRemove{"QuorUsersManagerRemoveCurrentUserObserver"};
        // The service is told first. If the callback were deleted first, a change reported before
        // the service stopped would find no callback and be logged as a warning.
        kRemove(pid);
        QuorCallbackManager::DeleteCallback(pid);
    }
    // Both answer with two flags and an error, so a response needs four parts, with the id.
    // Responses to both arrive at the same method, and the id tells them apart.
    static constexpr Ask<AccountExists(std::string email)> CheckAccountExists{"QuorUsersManagerCheckAccountExists"},
        CheckThirdPartyAccountExists{"QuorUsersManagerCheckThirdPartyAccountExists"};
    static constexpr Ask<AccessToken()> FetchAccessToken{"QuorUsersManagerFetchAccessToken"};
    static constexpr Ask<Users()> FetchRandomUsersForApplication{"QuorUsersManagerFetchRandomUsersForApplication"};
    // Each variant has a native method of its own. The number in its name has to go with the
    // argument list: 2 takes just the game.
    static constexpr Ask<Users(Id game)> FetchRandomUsersForApplication2{
        "QuorUsersManagerFetchRandomUsersForApplication2"};
    // Counts have to be float here: ToNative passes strings and floats as they are, but sends an
    // int through QuorText::Write, so the native method would get another type of argument.
    static constexpr Ask<Users(Id game, float without_contacts, float most)> FetchRandomUsersForApplication3{
        "QuorUsersManagerFetchRandomUsersForApplication3"};
    static constexpr Ask<Identities()> FetchAllIdentities{"QuorUsersManagerFetchAllIdentities"},
        FetchIdentitiesForApplication{"QuorUsersManagerFetchIdentitiesForApplication"};
};

// The Get calls return the contacts as they were at the last Update... call.
struct QuorContactsManager {
    // Each list has an Update call of the same name below. Call UpdateFacebook first, for example,
    // and then Facebook() in its callback, since the callback itself receives only an error.
    static constexpr Get<List<QuorContact>()> All{"QuorContactsManagerAll"},
        AllUsingThisApplication{"QuorContactsManagerAllUsingThisApplication"}, Facebook{"QuorContactsManagerFacebook"};
    static constexpr Get<List<QuorContact>(Id game)> GetAllUsingApplication{
        "QuorContactsManagerGetAllUsingApplication"};
    static constexpr Ask<Completion()> UpdateAll{"QuorContactsManagerUpdateAll"},
        UpdateAllUsingThisApplication{"QuorContactsManagerUpdateAllUsingThisApplication"},
        UpdateFacebook{"QuorContactsManagerUpdateFacebook"};
    static constexpr Ask<Completion(Id game)> UpdateAllUsingApplication{"QuorContactsManagerUpdateAllUsingApplication"};
    // The names travel as one string, unchanged. Unlike a Texts argument, they aren't put together
    // by QuorText::Write, so the caller has to join them.
    static constexpr Ask<Completion(std::string names)> AddContactsByUsername{
        "QuorContactsManagerAddContactsByUsername"};
    static constexpr Ask<Completion(Id user)> DeleteContact{"QuorContactsManagerDeleteContact"};
    static constexpr Ask<Contacts(QuorContactsFilter)> FetchAllExternal{"QuorContactsManagerFetchAllExternal"};
    static constexpr Ask<Contacts(Key network, QuorContactsFilter)> FetchExternalFrom{
        "QuorContactsManagerFetchExternalFrom"};
};

// Gift types are found by key, gifts and requests by id. Key and Id are both std::string, so the
// compiler accepts one in place of the other, or a gift's id for a request's.
struct QuorGiftsManager {
    static constexpr Get<List<QuorGiftType>()> GiftTypes{"QuorGiftsManagerGiftTypes"};
    static constexpr Get<List<QuorGift>()> Gifts{"QuorGiftsManagerGifts"};
    static constexpr Get<List<QuorGiftRequest>()> GiftRequests{"QuorGiftsManagerGiftRequests"};
    static constexpr Ask<Completion()> UpdateGiftTypes{"QuorGiftsManagerUpdateGiftTypes"},
        UpdateGifts{"QuorGiftsManagerUpdateGifts"}, UpdateGiftRequests{"QuorGiftsManagerUpdateGiftRequests"};
    static constexpr Get<QuorGiftType(Key type)> GetGiftTypeByKey{"QuorGiftsManagerGetGiftTypeByKey"};
    static constexpr Get<QuorGift(Id gift)> GetGiftById{"QuorGiftsManagerGetGiftById"};
    static constexpr Get<QuorGiftRequest(Id request)> GetGiftRequestById{"QuorGiftsManagerGetGiftRequestById"};
    // The response holds only an error, so the callback must remember for itself which gift it was
    // about, for example by capturing the id.
    static constexpr Ask<Completion(Id gift)> AcceptGiftId{"QuorGiftsManagerAcceptGiftId"},
        RejectGiftById{"QuorGiftsManagerRejectGiftById"};
    static constexpr Ask<Completion(Id request)> GrantGiftRequestById{"QuorGiftsManagerGrantGiftRequestById"},
        IgnoreGiftRequestById{"QuorGiftsManagerIgnoreGiftRequestById"};
    // Success can be partial: the response lists users who got the gift and users who didn't, so
    // look at the second list even if there is no error. `type` is an Id here but a Key in the
    // next call.
    static constexpr Ask<GiftResult(Id type, Texts users)> SendGifts{"QuorGiftsManagerSendGifts"};
    static constexpr Ask<GiftResult(Key type, Texts users)> SendGiftsToUsersWithKey{
        "QuorGiftsManagerSendGiftsToUsersWithKey"},
        RequestGiftWithKey{"QuorGiftsManagerRequestGiftWithKey"};
};

// `page` and `size` select a part of the list. In calls with "Adjacent" in their name, `size` is the number of scores
// above and below the player's.
struct QuorLeaderboardManager {
    using Scores = List<QuorScore>;
    static constexpr Get<List<QuorLeaderboard>()> Leaderboards{"QuorLeaderboardManagerLeaderboards"};
    static constexpr Ask<Completion()> UpdateLeaderboards{"QuorLeaderboardManagerUpdateLeaderboards"};
    static constexpr Get<QuorLeaderboard(Key board)> GetLeaderboardByKey{"QuorLeaderboardManagerGetLeaderboardByKey"};
    static constexpr Ask<Completion(Key board)> UpdateLeaderboardByKey{"QuorLeaderboardManagerUpdateLeaderboardByKey"};
    // The score is a float, which holds whole numbers exactly only up to 16,777,216: a score of
    // 16,777,217 would be sent as 16,777,216.
    static constexpr Ask<Completion(Key board, float score)> SubmitScoreByKey{"QuorLeaderboardManagerSubmitScoreByKey"};

    static constexpr Get<Scores(Key board, float page, float size)> GetGlobalScoresByKey{
        "QuorLeaderboardManagerGetGlobalScoresByKey"},
        GetFriendsScoresByKey{"QuorLeaderboardManagerGetFriendsScoresByKey"};
    // Takes the same arguments as the Get calls above, for example (board, 2, 20). The callback
    // receives only an error, so read the scores there with the matching Get call.
    static constexpr Ask<Completion(Key board, float page, float size)> UpdateGlobalScoresByKey{
        "QuorLeaderboardManagerUpdateGlobalScoresByKey"},
        UpdateFriendsScoresByKey{"QuorLeaderboardManagerUpdateFriendsScoresByKey"};
    // There is no page argument. With a size of 3, the Adjacent calls ask for 3 scores above and 3
    // below, so up to 6 besides the player's own.
    static constexpr Get<Scores(Key board, float size)> GetMyGlobalScoresByKey{
        "QuorLeaderboardManagerGetMyGlobalScoresByKey"},
        GetMyFriendsScoresByKey{"QuorLeaderboardManagerGetMyFriendsScoresByKey"},
        GetMyGlobalScoresAdjacentByKey{"QuorLeaderboardManagerGetMyGlobalScoresAdjacentByKey"},
        GetMyFriendsScoresAdjacentByKey{"QuorLeaderboardManagerGetMyFriendsScoresAdjacentByKey"};
    static constexpr Ask<Completion(Key board, float size)> UpdateMyGlobalScoresByKey{
        "QuorLeaderboardManagerUpdateMyGlobalScoresByKey"},
        UpdateMyFriendsScoresByKey{"QuorLeaderboardManagerUpdateMyFriendsScoresByKey"},
        UpdateMyGlobalScoresAdjacentByKey{"QuorLeaderboardManagerUpdateMyGlobalScoresAdjacentByKey"},
        UpdateMyFriendsScoresAdjacentByKey{"QuorLeaderboardManagerUpdateMyFriendsScoresAdjacentByKey"};
    // Numbers come back as text, which QuorText::Read parses. Positions are float, too, so convert
    // them before using one as an index.
    static constexpr Get<float(Key board)> GetHighScoreByKey{"QuorLeaderboardManagerGetHighScoreByKey"},
        GetFriendsPositionByKey{"QuorLeaderboardManagerGetFriendsPositionByKey"},
        GetGlobalPositionByKey{"QuorLeaderboardManagerGetGlobalPositionByKey"};
};

struct QuorAchievementsManager {
    static constexpr Get<List<QuorAchievement>()> Achievements{"QuorAchievementsManagerAchievements"};
    static constexpr Get<QuorAchievement(Key)> GetAchievementByKey{"QuorAchievementsManagerGetAchievementByKey"};
    static constexpr Ask<Completion()> UpdateAchievements{"QuorAchievementsManagerUpdateAchievements"};
    static constexpr Ask<Completion(Key)> UnlockAchievement{"QuorAchievementsManagerUnlockAchievement"};
};

// An account can store data of the game under several keys. These calls list the keys and select one.
struct QuorAppDataKeysManager {
    // KeyStateChange is kept, so this callback can run many times, while those of the Fetch calls
    // run at most once. Keep the returned id for DeleteCallback.
    static constexpr Ask<KeyStateChange()> SetStateObserver{"QuorAppDataKeysManagerSetStateObserver"};
    static constexpr Get<Text()> LastSelectedKey{"QuorAppDataKeysManagerLastSelectedKey"};
    // With the id, the response needs at least five parts; with fewer, Reply::Tell throws, and the
    // callback isn't called. Parts beyond those are ignored, so new ones can be appended but not
    // inserted.
    static constexpr Ask<KeyState()> FetchCurrentState{"QuorAppDataKeysManagerFetchCurrentState"};
    static constexpr Ask<KeySelected()> FetchSelected{"QuorAppDataKeysManagerFetchSelected"};
    static constexpr Ask<Keys()> FetchAvailable{"QuorAppDataKeysManagerFetchAvailable"},
        FetchUnresolved{"QuorAppDataKeysManagerFetchUnresolved"};
    static constexpr Ask<Completion(Key)> SelectKey{"QuorAppDataKeysManagerSelectKey", kAskerFirst},
        DeactivateKey{"QuorAppDataKeysManagerDeactivateKey", kAskerFirst};
    static constexpr Ask<KeyOfUser(Id user)> FetchUserKey{"QuorAppDataKeysManagerFetchUserKey", kAskerFirst};
    static constexpr Ask<KeysOfUsers(Texts users)> FetchUserKeySet{"QuorAppDataKeysManagerFetchUserKeySet",
                                                                   kAskerFirst};
    // kAskerFirst isn't needed: with no other arguments, both orders give the same native call.
    static constexpr Ask<KeysOfUsers()> FetchUserKeySetForContacts{"QuorAppDataKeysManagerFetchUserKeySetForContacts"};
};

struct QuorSharingManager {
    using Whom = List<QuorContact>;
    static constexpr Ask<Completion(std::string text)> PostToFacebook{"QuorSharingManagerPostToFacebook"};
    static constexpr Ask<Completion(std::string text, std::string image)> PostToFacebookWithImage{
        "QuorSharingManagerPostToFacebookWithImage"},
        PostToGooglePlus{"QuorSharingManagerPostToGooglePlus"};
    static constexpr Ask<ShareRequests(Whom, std::string subject, std::string message)> ShareWith{
        "QuorSharingManagerShareWith"};
    static constexpr Ask<ShareRequests(Whom, Key network, std::string subject, std::string message)> ShareWithViaPlugin{
        "QuorSharingManagerShareWithViaPlugin"};
    static constexpr Get<Text(std::string app_url, std::string source)> GetExternalIdForShareInstall{
        "QuorSharingManagerGetExternalIdForShareInstall"};
};

// Connects the player to a social network, or gets their friends from it, and reports the progress to an observer. Call
// Release() at the end.
template <class State>
class QuorPluginController {
public:
    // Builds the native name, for example "QuorConnectControllerSetObserver". Ask keeps just a
    // pointer to this temporary string, which lives until the end of the statement. Storing the
    // Ask and calling it on the next line would leave a dangling pointer.
    void SetObserver(const typename State::Callback& observer) {
        pid_ = Ask<State(Key)>{(name_ + "SetObserver").c_str()}(network_, observer);
    }
    void Release() {
        if (pid_.empty()) return;
        // The observer is cut off before the service is told, so a state reported while Delete is
        // handled isn't passed to it, just logged. This matters when the observer's owner is about
        // to go away.
        QuorCallbackManager::DeleteCallback(pid_);
        Tell("Delete");
    }

protected:
    // The members are set before the body runs, and Tell needs both. Creating a
    // QuorConnectController therefore already calls the service, with the method
    // "QuorConnectControllerControllerWithPlugin".
    QuorPluginController(std::string name, Key network) : name_(std::move(name)), network_(std::move(network)) {
        Tell("ControllerWithPlugin");
    }
    // The native side gets nothing but the network, so two objects of one class for the same
    // network can't be told apart by these calls.
    void Tell(const char* what) const { Get<void(Key)>{(name_ + what).c_str()}(network_); }

private:
    std::string name_;
    Key network_;
    // The observer's id, empty until SetObserver. An empty observer gives NO_CALLBACK here, which
    // isn't an empty string, so Release still sends Delete.
    std::string pid_;
};
struct QuorConnectController : QuorPluginController<ConnectState> {
    explicit QuorConnectController(Key network) : QuorPluginController("QuorConnectController", std::move(network)) {}
    // Returns nothing about the result. That comes as a state to the observer, so call SetObserver
    // first.
    void AttemptConnect() const { Tell("AttemptConnect"); }
    void AttemptDisconnect() const { Tell("AttemptDisconnect"); }
};
struct QuorConnectFriendsController : QuorPluginController<FriendsState> {
    explicit QuorConnectFriendsController(Key network)
        : QuorPluginController("QuorConnectFriendsController", std::move(network)) {}
    // Brings no list of friends: this call returns nothing, and the observer receives only a
    // state, such as Downloaded.
    void AttemptGetFriends() const { Tell("AttemptGetFriends"); }
    void AttemptForgetFriends() const { Tell("AttemptForgetFriends"); }
};

// The service's settings for this game. For example:
//     QuorSettings::Facebook::ApplicationId.Set("123");
struct QuorSetting {
    // Name within QuorSettings, with its group, for example "General.LogLevel". Only the pointer
    // is kept, so use a string literal.
    const char* key;
    // Adds the prefix that both Get and Set send: "Facebook.ApplicationId" becomes
    // "QuorSettings.Facebook.ApplicationId".
    std::string Name() const { return std::string("QuorSettings.") + key; }
    // QUORSDK:: is needed because a plain Get would mean this member function and not the
    // template.
    Text Get() const { return QUORSDK::Get<Text(Key)>{"QuorSettingsGetSetting"}(Name()); }
    // Values are always text. A number or a flag must be converted by the caller, in the form the
    // service expects.
    void Set(const std::string& value) const {
        QUORSDK::Get<void(Key, std::string)>{"QuorSettingsSetSetting"}(Name(), value);
    }
};
// The nested structs only group the names in C++. The group is written again in each key, so
// moving a setting to another struct doesn't change what the service sees.
struct QuorSettings {
    struct General {
        static constexpr QuorSetting ApplicationID{"General.ApplicationID"}, ServerURL{"General.ServerURL"},
            AutoSyncInterval{"General.AutoSyncInterval"}, AutoGuestLogin{"General.AutoGuestLogin"},
            AutoCrossAppLogin{"General.AutoCrossAppLogin"},
            AutoInstallConfigUpdates{"General.AutoInstallConfigUpdates"}, LogLevel{"General.LogLevel"},
            AllowForceDisconnect{"General.AllowForceDisconnect"}, NetworkTimeout{"General.NetworkTimeout"},
            PhoneContactsUpdateInterval{"General.PhoneContactsUpdateInterval"},
            ConfigUpdateInterval{"General.ConfigUpdateInterval"}, DefaultNewUserName{"General.DefaultNewUserName"},
            DefaultResourcesPath{"General.DefaultResourcesPath"}, ThirdPartySource{"General.ThirdPartySource"},
            AutoSendGiftOnGrantedRequest{"General.AutoSendGiftOnGrantedRequest"},
            SceneServerHost{"General.SceneServerHost"};
    };
    struct WelcomeBackToast {
        static constexpr QuorSetting ShowOnAppStartup{"WelcomeBackToast.ShowOnAppStartup"},
            ShowOnAuthentication{"WelcomeBackToast.ShowOnAuthentication"},
            ShowOnPersonalization{"WelcomeBackToast.ShowOnPersonalization"};
    };
    struct Facebook {
        // ApplicationId ends in a small d, unlike General.ApplicationID. The service gets the
        // exact text, so the two spellings aren't interchangeable.
        static constexpr QuorSetting AutoUpdateContactsOnConnect{"Facebook.AutoUpdateContactsOnConnect"},
            ContactsUpdateInterval{"Facebook.ContactsUpdateInterval"}, ApplicationId{"Facebook.ApplicationId"},
            ReadPermissions{"Facebook.ReadPermissions"}, AlwaysUseLiveContacts{"Facebook.AlwaysUseLiveContacts"},
            UseGraphAPIv1{"Facebook.UseGraphAPIv1"};
    };
    struct Twitter {
        static constexpr QuorSetting ConsumerKey{"Twitter.ConsumerKey"}, ConsumerSecret{"Twitter.ConsumerSecret"},
            CallbackURL{"Twitter.CallbackURL"}, AllowWebAuthFallback{"Twitter.AllowWebAuthFallback"};
    };
    struct GooglePlus {
        // The group is GooglePlus, while the same network is "Google+" as an argument, see
        // QuorConstants. One can't be built from the other.
        static constexpr QuorSetting AutoUpdateContactsOnConnect{"GooglePlus.AutoUpdateContactsOnConnect"},
            ContactsUpdateInterval{"GooglePlus.ContactsUpdateInterval"}, ClientID{"GooglePlus.ClientID"},
            ShareContentURL{"GooglePlus.ShareContentURL"};
    };
    struct IOS {
        static constexpr QuorSetting InitGameCenterOnStartUp{"IOS.InitGameCenterOnStartUp"},
            BundleName{"IOS.BundleName"}, UseIDFAForDeviceID{"IOS.UseIDFAForDeviceID"};
    };
};
}  // namespace QUORSDK
