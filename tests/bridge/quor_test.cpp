// Tests the calls to the device's social service: their arguments arrive in the right form, and each reply reaches the
// right callback.
#include <gtest/gtest.h>
#include <cmath>
#include "bridge/quor_social.h"
#include "engine/scene/frame.h"
#include "engine/system/native_stand_in.h"

using namespace QUORSDK;

namespace {
struct Asker : Object {
    std::vector<std::string> heard;
    void Hear(const std::string& text) { heard.push_back(text); }
};

struct QuorTest : testing::Test {
    QuorTest() { Native::Use(platform); }
    ~QuorTest() override {
        Services::RemoveAll();
        Native::Use(nullptr);
    }
    // Accepts calls of this method. The reply comes later, from Reply().
    void Expect(const char* method) { platform->On(kStatics, method); }
    std::string Argument(std::size_t at) const {
        return std::get<std::string>(platform->native_calls.back().arguments.at(at));
    }
    static void Reply(const std::string& method, const std::string& text) {
        Native::Send("QuorSocialManager", method, text);
        Frame::Step(0);
    }
    std::shared_ptr<NativeStandIn> platform = std::make_shared<NativeStandIn>();
    std::shared_ptr<Asker> asker = New<Asker>();
};

TEST_F(QuorTest, AResponseCallsItsCallbackOnlyOnce) {
    Expect("QuorUsersManagerUpdateCurrent");
    QuorUsersManager::UpdateCurrent({});
    EXPECT_EQ(Argument(2), "NO_CALLBACK");
    QuorUsersManager::UpdateCurrent({asker.get(), &Asker::Hear});
    const std::string first = Argument(2);
    QuorUsersManager::UpdateCurrent({asker.get(), &Asker::Hear});
    const std::string second = Argument(2);
    EXPECT_EQ(Argument(0), "QuorSocialManager");
    EXPECT_EQ(Argument(1), "ParseQuorCompletionCallback");
    Reply("ParseQuorCompletionCallback", second + "|late");
    Reply("ParseQuorCompletionCallback", second + "|again");
    Reply("ParseQuorCompletionCallback", "NO_CALLBACK|nobody");
    Reply("ParseQuorCompletionCallback", first);  // Incomplete: the "|" is missing.
    Reply("ParseQuorCompletionCallback", first + "|");
    Reply("ParseQuorCompletionCallback", "");
    EXPECT_EQ(asker->heard, std::vector<std::string>{"late"});
}

TEST_F(QuorTest, ConnectionStatesAreReportedUntilTheControllerIsReleased) {
    for (const char* what : {"ControllerWithPlugin", "SetObserver", "AttemptConnect", "Delete"})
        Expect((std::string("QuorConnectController") + what).c_str());
    QuorConnectController network(QuorConstants::CONNECT_PLUGIN_FACEBOOK);
    network.Release();
    EXPECT_EQ(platform->native_calls.size(), 1U) << "nobody listened";
    std::vector<QuorConnectControllerState> states;
    network.SetObserver({asker.get(), [&](QuorConnectControllerState state) { states.push_back(state); }});
    const std::string pid = Argument(3);
    for (const char* state : {"|2", "|nonsense", "|3"}) Reply("ParseQuorConnectControllerCallback", pid + state);
    network.Release();
    Reply("ParseQuorConnectControllerCallback", pid + "|1");
    EXPECT_EQ(states, (std::vector{QuorConnectControllerState::Connecting, QuorConnectControllerState::Disconnected}));
}

TEST_F(QuorTest, TheMergePolicyDecidesWhetherAccountsAreMerged) {
    Expect("QuorSocialSetMergePolicy");
    Expect("QuorSocialMergeDecision");
    QuorSocial::SetMergePolicy({asker.get(), [](const QuorMergeUser& user, const Later<bool>& decide) {
                                    decide(user.displayName == "Ann" && user.selectedAppDataKey == "island");
                                }});
    std::string user = "False<QuorUser>Ann<QuorUser>";
    for (int i = 0; i < 10; ++i) user += "NULL<QuorUser>";
    Reply("ParseQuorMergePolicyCallback", Argument(2) + "|" + user + "island");
    EXPECT_EQ(Argument(0), "True");
}

TEST_F(QuorTest, ArgumentsAreSentInTheFormatOfTheService) {
    for (const char* method :
         {"QuorGiftsManagerSendGifts", "QuorPushChangesToCurrentUser", "QuorSharingManagerShareWith",
          "QuorAppDataKeysManagerSelectKey", "QuorContactsManagerFetchAllExternal"})
        Expect(method);
    QuorGiftsManager::SendGifts("orb", {"u1", "u2"}, {});
    EXPECT_EQ(Argument(1), "u1<ListQuorString>u2");
    QuorUser ann;
    ann.displayName = "Ann";
    QuorUsersManager::PushChangesToCurrentUser(ann, {});
    EXPECT_TRUE(Argument(3).starts_with("displayName<DictQuorString>Ann<DictQuorString>realName<DictQuorString>NULL"));
    EXPECT_TRUE(Argument(3).ends_with("birthdate<DictQuorString>NULL"));
    std::vector<QuorContact> friends(2);
    friends[0].key = "a";
    friends[1].displayName = "B";
    QuorSharingManager::ShareWith(friends, "s", "m", {});
    EXPECT_EQ(Argument(0),
              "a<QuorContact>NULL<QuorContact>NULL<QuorContact><ListQuorContact>"
              "NULL<QuorContact>B<QuorContact>NULL<QuorContact>");
    QuorAppDataKeysManager::SelectKey("island", {});
    EXPECT_EQ(Argument(3), "island");
    QuorContactsManager::FetchAllExternal(QuorContactsFilter::ExcludeUsingApp, {});
    EXPECT_EQ(std::get<float>(platform->native_calls.back().arguments.at(0)), 2.F);
}

TEST_F(QuorTest, RecordsAreParsedAndMissingOnesAreNullOrThrow) {
    const auto answer = [&](const char* method, const char* text) {
        platform->On(kStatics, method, text ? NativeValue(std::string(text)) : NativeValue());
    };
    for (const char* none : {"NULL", "", static_cast<const char*>(nullptr)}) {
        answer("QuorUsersManagerCurrent", none);
        answer("QuorContactsManagerAll", none);
        answer("QuorGiftsManagerGetGiftById", none);
        EXPECT_FALSE(QuorUsersManager::Current());
        EXPECT_TRUE(QuorContactsManager::All().empty());
        EXPECT_THROW(QuorGiftsManager::GetGiftById("1"), std::runtime_error);
    }
    answer("QuorGiftsManagerGetGiftById",
           "7<QuorGift>orb<QuorGift>NULL<QuorGift>true<QuorGift>False<QuorGift>now<QuorGift>"
           "1<QuorGiftType>orb<QuorGiftType>Orb<QuorGiftType>true<QuorGiftType>False<QuorGiftType><QuorGift>"
           "NULL<QuorGift>otto<QuorGift>");
    const auto gift = QuorGiftsManager::GetGiftById("7");
    EXPECT_FALSE(gift.sender || gift.source || !gift.isFromGift || !gift.giftType.canRequest || gift.giftType.canGift);
    EXPECT_EQ(gift.senderQuorId, "otto");
    answer("QuorLeaderboardManagerGetLeaderboardByKey",
           "a<QuorLeaderboard>b<QuorLeaderboard>c<QuorLeaderboard>1<QuorLeaderboard>True<QuorLeaderboard>"
           "<QuorLeaderboard>NULL<QuorLeaderboard>12.5<QuorLeaderboard>");
    const auto board = QuorLeaderboardManager::GetLeaderboardByKey("b");
    EXPECT_TRUE(std::isinf(board.highScore.value));
    EXPECT_EQ(board.friendsPosition.value, 0);
    EXPECT_EQ(board.globalPosition.value, 12.5F);
}

TEST_F(QuorTest, ResponsesOfEveryKindAreParsedAndReachTheirCallback) {
    std::string heard;
    const auto id = QuorCallbackManager::SetCallback<SignedUp>(
        {asker.get(),
         [&](QuorCallbackResult result, const std::optional<OstrivanSignUpData>& data, const std::string& error) {
             heard += std::to_string(static_cast<int>(result)) + (data ? data->birthYear.value_or("-") : "") + error;
         }});
    Reply("ParseOstrivanSignUpCallback",
          id + "|1.0|True<OstrivanSignUpData>False<OstrivanSignUpData>1990<OstrivanSignUpData>|late");
    EXPECT_EQ(heard, "11990late");
    const auto results = QuorCallbackManager::SetCallback<GiftAndShareResults>(
        {asker.get(), [&](const auto& shared, const List<QuorContactGiftResult>& given, const std::string&) {
             heard = std::to_string(shared.size()) + given.at(0).externalIds.at(1);
         }});
    Reply("ParseQuorGiftAndShareResultsCallback",
          results + "|NULL|Facebook<QuorContactGiftResult>a<ListQuorString>b<QuorContactGiftResult>|");
    EXPECT_EQ(heard, "0b");

    int changes = 0;
    QuorCallbackManager::SetCallback<LoginStatus>({asker.get(), [&](QuorLoginStatus status, const std::string&) {
                                                       changes += status == QuorLoginStatus::LoggedOut;
                                                   }});
    for (const char* callback_id : {"NO_CALLBACK", "", "x"})
        Reply("ParseQuorLoginStatusCallback", std::string(callback_id) + "|1|");
    EXPECT_EQ(changes, 3);

    const auto view = QuorText::Read<QuorLeaderboardView>(
        "b<QuorLeaderboardView>NULL<QuorLeaderboardView>1<QuorLeaderboardView>2<QuorLeaderboardView>"
        "3<QuorLeaderboardView>0<QuorLeaderboardView>12<QuorScore>1<QuorScore>Otto<QuorScore><QuorScore><QuorScore>"
        "<QuorLeaderboardView>");
    EXPECT_EQ(view.qOffset, 3);
    EXPECT_EQ(view.scores.at(0).userDisplayName, "Otto");
}

TEST_F(QuorTest, OldScreenFunctionsOpenThePublishersScreens) {
    for (const char* screen : {"presentSignIn", "presentProfile"}) platform->On(KVOSDK::kvoQuor::kClass, screen);
    platform->On(kMakersStatics, "OstrivanShowFindFriendsScene");
    QuorSocial::ShowLoginScene();
    EXPECT_EQ(platform->native_calls.back().method, "presentSignIn");
    QuorSocial::ShowAccountInfoScene();
    EXPECT_EQ(platform->native_calls.back().method, "presentProfile");
    QuorSocial::ShowSignUpEmailScene();
    EXPECT_EQ(platform->native_calls.back().method, "presentSignIn");
    QuorSocial::ShowFindFriendsScreen();
    EXPECT_NE(Argument(2), "NO_CALLBACK");
    EXPECT_FALSE(QuorSocial::LogError("") || QuorSocial::LogError({}));
    EXPECT_TRUE(QuorSocial::LogError("lost"));
}
}  // namespace
