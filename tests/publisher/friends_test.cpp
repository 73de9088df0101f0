// Tests gifts and wishes of friends, over a real connection to a test server. The player must get each gift exactly
// once, however the game ends.
#include <gtest/gtest.h>
#include "bridge/facades.h"
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "economy/currency_helper.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/native_stand_in.h"
#include "engine/ui/controls.h"
#include "online/account_saves.h"
#include "online/response_cache.h"
#include "online/social_log.h"
#include "profile/user_purchases.h"
#include "publisher/reporting.h"
#include "publisher/wickery.h"
#include "server/server.h"
#include "support/opened_game.h"
#include "support/wire.h"

namespace {
constexpr auto kHelper = "com.ostrivane.vospreygoog.QuorHelper";
constexpr auto kGift = R"({"from": "Otto", "to": "Mila", "item": "Coins", "amount": 50})";
constexpr auto kWish = R"({"from": "Otto", "to": "Mila", "item": "A3", "asks": true})";

struct Friends : testing::Test {
    void SetUp() override {
        device->online = true;
        Native::Use(device);
        QuestDialogs::IsEnabled = false;
        Addresses::UseServer(server.Address());
        SignInAs("Mila");
    }
    void TearDown() override {
        SignInAs("");
        Addresses::UseServer("");
        Native::Use(nullptr);
    }
    static void SignIn() {
        BeginGame();
        WaitFor([] { return IsGameOpen(); });
        LoginController::Current()->LogIn("");
        WaitFor([] {
            const auto login = LoginController::Current();
            return login && AccountSaves::IsAccountSavePlayed() && !login->IsInProgress() && IsGameOpen();
        });
    }
    static auto Letters() { return WickeryService::Current()->GetActualMessages(); }
    static void WaitForLetters(std::size_t many) {
        WaitFor([many] { return IsGameOpen() && WickeryService::Current() && Letters().size() == many; });
    }
    static void Ask() {
        int answers = 0;  // Two sources of letters must respond: the publisher and friends.
        Connection heard = WickeryService::Current()->OnRequestMessageComplete.Connect(WickeryService::Current().Get(),
                                                                                       [&] { ++answers; });
        WickeryService::Current()->RequestMessages();
        WaitFor([&] { return answers == 2; });
        heard.Stop();
    }
    // Ends the game without saving, and starts it again.
    static void BeginAgain() {
        EndGame();
        ApplicationInitializer::Launch();
        WaitFor([] { return IsGameOpen(); });
    }
    static int Coins() { return CurrencyHelper::Balance("Coins"); }
    static void Press(const char* window, const char* button) {
        WaitFor([&] {
            const auto shown = UIService::Current()->GetShowed(window);
            return shown && shown->IsOpen();
        });
        UIService::Current()->GetShowed(window)->Owner()->Find(button)->Get<Button>()->OnClick(0);
    }
    bool IsTaken(const char* gift) const {
        return JsonText::Parse(*server.Read(std::string("gifts/") + gift + ".json"))->contains("taken");
    }
    std::vector<Json> GiftsFor(const std::string& player) const {
        std::vector<Json> gifts;
        for (const auto& file : std::filesystem::directory_iterator(server.Folder() / "gifts"))
            if (file.path().extension() == ".json")  // Skips files that the server is still writing.
                if (const Json gift = *JsonText::Parse(*Files::Read(file.path())); gift.at("to") == player)
                    gifts.push_back(gift);
        return gifts;
    }

    std::shared_ptr<NativeStandIn> device = std::make_shared<NativeStandIn>();
    TempFolder files;
    GameServer server{files.path};
};

TEST_F(Friends, GiftsArePaidExactlyOnceEvenIfTheGameIsKilled) {
    server.Write("gifts/rain.json", kGift);
    server.Write("gifts/taken.json", R"({"from": "Otto", "to": "Mila", "item": "Coins", "amount": 9, "taken": true})");
    server.Write("gifts/other.json", R"({"from": "Mila", "to": "Otto", "item": "Coins", "amount": 9})");
    for (const std::string odd :
         {"NoSuchThing", "12345", "Mist", "Level", "Experience", "OB12_M", "NPC_A", "A3Fake", "E1_A1", "M14"})
        server.Write("gifts/" + odd + ".json", R"({"from": "Otto", "to": "Mila", "item": ")" + odd + "\"}");
    server.Write("gifts/rich.json", R"({"from": "Otto", "to": "Mila", "item": "Coins", "amount": 5000})");
    server.Write("gifts/flood.json", R"({"from": "Otto", "to": "Mila", "item": "A1", "amount": 5000})");
    SignIn();
    WaitForLetters(1);
    EXPECT_EQ(Letters().front()->GetLocalizedHeader(), "Otto sends a gift");
    const int before = Coins();
    {  // The game ends before the gift is saved.
        const auto unsaved = ProfileService::Current()->HoldSaving();
        WickeryService::Current()->Consume(*Letters().front());
        EXPECT_EQ(Coins(), before + 50);
    }
    BeginAgain();
    WaitForLetters(1);
    EXPECT_EQ(Coins(), before);
    EXPECT_FALSE(IsTaken("rain"));

    // The game ends before the server knows that the gift was taken.
    server.Write("misbehave", "refuse /v3/gift/consume");
    WickeryService::Current()->Consume(*Letters().front());
    WaitFor([&] { return server.Asked("/v3/gift/consume") > 0; });
    BeginAgain();
    Ask();
    EXPECT_EQ(Coins(), before + 50);
    EXPECT_TRUE(Letters().empty());
    server.Write("misbehave", "");
    Ask();
    Ask();
    WaitFor([&] { return IsTaken("rain"); });
    EXPECT_EQ(Coins(), before + 50);
}

TEST_F(Friends, WishesStayInTheInboxUntilTheServerAcceptsTheGift) {
    server.Write("gifts/wish.json", kWish);
    SignIn();
    WaitForLetters(1);
    UIService::Current()->ShowWindow("InboxWindow");
    server.Write("misbehave", "refuse /v3/gift/send");
    Press("InboxWindow", "#buttonEnabled");
    Press("MessageWindow", "panel/buttonsPanel/btnAccept");
    EXPECT_EQ(Letters().size(), 1U);
    server.Write("misbehave", "");
    // The wish was already granted, so the server refuses the gift.
    server.Write("gifts/wish.json", R"({"taken": true})");
    WaitFor([] { return !UIService::Current()->IsShown("MessageWindow"); });
    Press("InboxWindow", "#buttonEnabled");
    Press("MessageWindow", "panel/buttonsPanel/btnAccept");
    EXPECT_EQ(Letters().size(), 1U);
    server.Write("gifts/wish.json", kWish);
    WaitFor([] { return !UIService::Current()->IsShown("MessageWindow"); });
    Press("InboxWindow", "#buttonEnabled");
    WaitForLetters(0);
    EXPECT_TRUE(IsTaken("wish"));
    ASSERT_EQ(GiftsFor("Otto").size(), 1U);
    EXPECT_EQ(GiftsFor("Otto").front().at("item"), "A3");
}

TEST_F(Friends, GrantingTheirWishesNeedsAFacebookConnection) {
    server.Write("gifts/wish.json", kWish);
    SignIn();
    WaitForLetters(1);
    // Counts only Mila's sign-ins: the guest who played before also signs in at the server.
    const auto logins = [&] {
        return std::ranges::count_if(server.Requests(), [](const auto& asked) {
            return asked.path == "/v3/user/create-or-update" && asked.get_param_value("social_id") == "Mila";
        });
    };
    WaitFor([&] { return logins() > 0; });
    const auto before = logins();

    device->On(kHelper, "OpenFacebookDialog", [](const NativeValues& asked) {
        const auto text = [&](std::size_t i) { return std::get<std::string>(asked.at(i)); };
        Native::Send(text(1), text(2), text(3) + "|" + Codecs::ToBase64(R"({"raw": "{\"cancelled\": true}"})"));
        return NativeValue();
    });
    UIService::Current()->ShowWindow("InboxWindow");
    Press("InboxWindow", "#buttonEnabled");
    WaitFor([] { return !UIService::Current()->IsShown("WaitWindow"); });
    EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow")) << "she knows";
    EXPECT_EQ(server.Asked("/v3/gift/send"), 0);

    std::string token;  // Facebook's access token. Empty: it has expired.
    device->On(kHelper, "GetFBAccessTokenTokenString", [&](const NativeValues&) { return token; });
    device->On(kHelper, "ConnectToFacebook", [&](const NativeValues&) {
        token = "Mila";
        SendNotification("KVO_QUOR_FACEBOOK_CONNECT", "");
        return NativeValue();
    });
    Press("InboxWindow", "#buttonEnabled");
    Press("MessageWindow", "panel/buttonsPanel/btnAccept");
    WaitFor([&] { return logins() > before; });

    const auto is_told = [] { return UIService::Current()->IsShown("MessageWindow"); };
    WaitFor([&] { return !is_told(); });
    server.Write("misbehave", "refuse /v3/user/create-or-update");
    LoginController::Current()->ConnectFacebook();
    WaitFor(is_told);
}

TEST_F(Friends, FindThePlayerByTheDevicesFacebookIdIfFacebookIsBlocked) {
    server.Write("misbehave", "refuse /facebook");
    // In the second run, the device is signed in to Facebook as Otto.
    for (const char* who : {"Mila", "Otto"}) {
        device->On(kHelper, "GetFBAccessTokenUserId", std::string(who));
        SignIn();
        EndGame();
    }
    std::vector<std::string> told;
    for (const auto& asked : server.Requests())
        if (asked.get_param_value("is_guest") == "false") told.push_back(asked.get_param_value("social_id"));
    EXPECT_EQ(told, (std::vector<std::string>{"Mila", ""}));
}

TEST_F(Friends, ReceiveTheSameGiftAsThanks) {
    server.Write("gifts/rain.json", R"({"from": "Otto", "to": "Mila", "item": "Boost_CR", "back": true})");
    SignIn();
    WaitForLetters(1);
    UIService::Current()->ShowWindow("InboxWindow");
    Press("InboxWindow", "#buttonEnabled");
    Press("MessageWindow", "panel/buttonsPanel/btnAccept");
    WaitFor([&] { return GiftsFor("Otto").size() == 1; });
    EXPECT_FALSE(GiftsFor("Otto").front().at("back")) << "it would never end";
}

TEST_F(Friends, GiftsArriveEvenIfTheSendersNameIsUnknown) {
    for (const char* name : {"Ada", "Bo", "Cleo", "Dora"})
        server.Write("accounts/" + std::string(name) + ".json", "{}");
    server.Write("gifts/rain.json", kGift);
    SignIn();
    for (const char* how : {"cut /facebook", "nonsense /facebook", "refuse /v3/user/validate-friends", "cut /v3/gift",
                            "nonsense /v3/gift", "slow 0.3 /facebook"}) {
        SCOPED_TRACE(how);
        server.Write("misbehave", how);
        ResponseCache::DropAll();
        BeginAgain();
        Ask();
        const bool delivered = std::string(how).find("gift") == std::string::npos;
        ASSERT_EQ(Letters().size(), delivered ? 1U : 0U);
        const char* title = how[0] == 's' ? "Otto sends a gift" : "A friend sends a gift";
        if (delivered) { EXPECT_EQ(Letters().front()->GetLocalizedHeader(), title); }
    }
}

TEST_F(Friends, SharingALinkConnectsThePlayerToFacebookFirst) {
    device->On(KVOSDK::kvoQuor::kClass, "currentQuorDisplayName", std::string());
    std::string token;  // Facebook's access token. Empty: the player isn't connected yet.
    device->On(kHelper, "GetFBAccessTokenTokenString", [&](const NativeValues&) { return token; });
    device->On(kHelper, "ConnectToFacebook", [&](const NativeValues&) {
        token = "Mila";
        SendNotification("KVO_QUOR_FACEBOOK_CONNECT", "");
        return NativeValue();
    });
    BeginGame();
    WaitFor([] { return IsGameOpen(); });
    const TempFolder folder;
    const std::string reports = folder.path / "reports";
    ReportsFile::WriteTo(reports);
    std::optional<SocialResponse> shared;
    const auto share = [&] {
        shared.reset();
        LoginController::Current()->ShareUrl({.Link = "https://candlewren.example", .Title = "My island"}, "test",
                                             Always{[&](const SocialResponse& response) { shared = response; }});
        WaitFor([&] { return shared.has_value(); });
    };
    device->online = false;
    share();
    EXPECT_EQ(shared->Code, SocialCode::ConnectionError);
    EXPECT_FALSE(LoginController::Current()->IsLoggedIn());
    device->online = true;
    share();
    EXPECT_TRUE(shared->IsOk()) << shared->ToText();
    EXPECT_EQ(SocialLog::ResponseLogs.back().Method, "ShareUrl");
    const auto posts = std::filesystem::directory_iterator(server.Folder() / "posts");
    EXPECT_EQ(JsonText::Parse(*Files::Read(posts->path()))->at("feedlinktitle"), "My island");
    std::vector<bool> at_facebook;
    for (const auto& asked : server.Requests())
        if (asked.path == "/v3/user/create-or-update" && asked.get_param_value("is_guest") == "false") {
            at_facebook.push_back(asked.has_param("social_id"));
            EXPECT_TRUE(asked.has_param("social_token")) << "the server waits for one, though it is empty";
        }
    EXPECT_EQ(at_facebook, (std::vector{false, true}));
    EXPECT_EQ(LoginController::Current()->DisplayName(), "Mila") << "as there";
    server.Write("misbehave", "refuse /facebook");
    bool is_known = false;
    LoginController::Current()->LoginToBackend(Always{[&](const std::string&) { is_known = true; }});
    WaitFor([&] { return is_known; });
    EXPECT_EQ(LoginController::Current()->DisplayName(), "Mila") << "though it is out of reach now";
    const auto is_named = [](const auto& asked) { return asked.get_param_value("name") == "Mila"; };
    EXPECT_EQ(std::ranges::count_if(server.Requests(), is_named), 2) << "the server keeps what it hears last";

    WaitFor([] { return AccountSaves::IsAccountSavePlayed() && IsGameOpen(); });
    ReportsFile::WriteTo("");
    EXPECT_NE(Files::Read(reports).value_or("").find(R"("location":"screen_login","reason":"login")"),
              std::string::npos);
}

// The player signs out on the publisher's profile screen, where the game can't ask for confirmation.
TEST_F(Friends, SigningOutOnThePublishersScreenLosesNoProgress) {
    SignIn();
    const int coins = Coins();
    CurrencyHelper::Grant({{"Coins", 11}});
    LoginController::Current()->ManageProfile();  // The player only looks at the profile screen and returns.
    WaitFor([] { return !UIService::Current()->IsShown("WaitWindow"); });
    EXPECT_TRUE(AccountSaves::IsAccountSavePlayed());

    device->On(KVOSDK::kvoQuor::kClass, "presentProfile", [](const NativeValues&) {
        KVOSDK::kvoQuor::logoutCurrentUser();
        SendNotification("KVO_QUOR_PROFILE_CANCELLED", "");
        return NativeValue();
    });
    LoginController::Current()->ManageProfile();
    Press("MessageWindow", "panel/buttonsPanel/btnAccept");
    WaitFor([] { return !IsGameOpen(); });
    WaitFor([] { return IsGameOpen(); });
    EXPECT_EQ(ProfileSlots::ActiveSlotId(), ProfileSlots::DEFAULT_SLOT_ID);
    EXPECT_EQ(Coins(), coins) << "the guest goes on as she was";
    const auto hers = ProfileSlots::Load(ProfileSlots::GetDataMapper("Mila")).manager;
    EXPECT_EQ(hers->CurrentProfile()->GetStorageItem("Coins").Amount, coins + 11);
    EXPECT_FALSE(Preferences::Has(ResponseCache::kFriends));
}
}  // namespace
