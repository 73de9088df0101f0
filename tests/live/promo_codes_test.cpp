#include "live/promo_codes.h"
#include <gtest/gtest.h>
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "economy/currency_helper.h"
#include "engine/draw/drawing.h"
#include "engine/system/codecs.h"
#include "engine/system/native_stand_in.h"
#include "fields/travel.h"
#include "quests/quest_save.h"
#include "server/server.h"
#include "support/opened_game.h"
#include "support/texts.h"
#include "support/wire.h"
#include "ui/message.h"

using Status = PromoCodeValidationStatus;

TEST(DeepLinks, AreParsedOnlyIfTheirFormatIsValid) {
    const auto link = DeferredLink::Parse("x://host/promo%20code?n=A%20B+C&a=1=2");
    ASSERT_TRUE(link);
    EXPECT_EQ(link->Path, (std::vector<std::string>{"host", "promo code"}));
    EXPECT_EQ(link->GetParam("n"), "A B C");
    EXPECT_EQ(link->GetParam("a"), "1");
    EXPECT_EQ(DeferredLink::Parse("x://promocode?a=1")->LastPathStep(), "promocode");
    for (const auto* text : {"", "x://promocode", "x://promocode?", "a://b://c?d=1", "x://h/p?a=1&a=2", "x://h/p?a",
                             "://h?a=1", "x://?a=1", "x:///?a=1", "promocode?a=1"})
        EXPECT_FALSE(DeferredLink::Parse(text)) << text;
    EXPECT_FALSE(DeferredLink::Parse("x://h/p?a=" + std::string(2000, '1'))) << "large saves can't be written";
    EXPECT_TRUE(DeferredLink::Create("Error: Can't get one link data")->IsError());
    EXPECT_FALSE(DeferredLink::Create(R"({"deepLinkString": 5})"));
}

namespace {
struct PromoCodes : testing::Test {
    PromoCodes() { Addresses::UseServer(server.Address()); }
    ~PromoCodes() override { Addresses::UseServer(""); }
    Status Redeem(std::string_view code, std::string_view player = "mila") {
        auto request = DeepLinkPromoCodeHandler::Request(code, player, Codecs::NewGuid());
        if (!request) return Status::Unknown;
        std::optional<Status> status;
        Http::Send(std::move(*request),
                   Always{[&](const HttpResponse& answer) { status = DeepLinkPromoCodeHandler::Classify(answer); }});
        while (!status) {
            Frame::Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return *status;
    }
    TempFolder files;
    GameServer server{files.path};
};
constexpr auto kGift = R"({"reward": [{"Currency": "Coins", "Amount": 100.9}, {"Currency": "Nothing", "Amount": 1},
                                      {"Currency": "A1", "Amount": 2}, {"Currency": "Crystals", "Amount": -5}]})";
}  // namespace

TEST_F(PromoCodes, GiveTheRewardOrErrorThatTheServerReports) {
    PieceType::Init();
    EXPECT_EQ(DeepLinkPromoCodeHandler::GetReward(kGift), (std::vector<CurrencyPair>{{"Coins", 100}, {"A1", 2}}));
    server.Write("promo/GIFT.json", kGift);
    server.Write("promo/Für dich.json", kGift);
    server.Write("promo/EMPTY.json", R"({"reward": []})");
    server.Write("promo/OLD.json", "Promotion past end date");
    server.Write("promo/BOTH.json", "USERLIMIT, MAXREDEMPTIONS");
    EXPECT_EQ(Redeem("GIFT"), Status::Ok);
    EXPECT_EQ(Redeem("GIFT"), Status::UserLimitReached);
    EXPECT_EQ(Redeem("GIFT", "other"), Status::Ok);
    EXPECT_EQ(Redeem("Für dich"), Status::Ok);
    EXPECT_EQ(Redeem("EMPTY"), Status::BadPayload);
    EXPECT_EQ(Redeem("OLD"), Status::Expired);
    EXPECT_EQ(Redeem("BOTH"), Status::MaxRedemptionReached);
    EXPECT_EQ(Redeem("NONE"), Status::PromoCodeNotExists);
    server.Write("promo/key", "the game doesn't know it");
    EXPECT_EQ(Redeem("GIFT", "third"), Status::AccessDenied);
    server.Write("promo/key", "");
    server.Write("misbehave", "nonsense");
    EXPECT_EQ(Redeem("GIFT", "fourth"), Status::Unknown);
    server.Write("misbehave", "cut");
    EXPECT_EQ(Redeem("GIFT", "fifth"), Status::ConnectionError);
}

TEST_F(PromoCodes, CantChangeTheAddressOfTheRequest) {
    for (const auto* code : {"", ".", "..", "a/b", "a\\b", "a?b", "a#b", "a%2Fb", "a\nb"})
        EXPECT_FALSE(DeepLinkPromoCodeHandler::Request(code, "mila", "id")) << code;
    EXPECT_FALSE(DeepLinkPromoCodeHandler::Request("GIFT", "", "id"));
    Addresses::UseServer("");
    EXPECT_FALSE(DeepLinkPromoCodeHandler::Request("GIFT", "mila", "id"));
}

namespace {
struct PromoCodesInPlay : PromoCodes {
    PromoCodesInPlay() {
        const auto device = std::make_shared<NativeStandIn>();
        device->online = true;
        Native::Use(device);
        Drawing::screen = {1920, 1080};
        LoadTexts();
        auto profile = PlayedIsland();
        profile->Field()->GetComponent<QuestSaveComponent>()->FinishedQuests = {"3_KillTree"};
        // With a server, the game would wait for the server's time. OpenGame() steps its frames too fast for that.
        Addresses::UseServer("");
        OpenGame(profile);
        Addresses::UseServer(server.Address());
        server.Write("promo/GIFT.json", kGift);
        before = CurrencyHelper::Balance("Coins");
    }
    ~PromoCodesInPlay() override { Native::Use(nullptr); }
    static Handle<Window> Shown() { return UIService::Current()->GetShowed(PromoCodeModel::kWindow); }
    static void Close() {
        WaitFor([] { return Shown() && Shown()->IsOpen(); });
        Shown()->OnBack();
        WaitFor([] { return !Shown(); });
    }
    static void EndAllOfASudden() {
        EndGame();
        ApplicationInitializer::Launch();
        WaitFor(&IsGameOpen);
    }
    static void Pass(int frames) {
        WaitFor([&] { return --frames < 0; });
    }
    // The ids of all requests that the server of promo codes has received.
    std::vector<std::string> Asked() const {
        std::vector<std::string> ids;
        for (const auto& one : server.Requests())
            if (one.path.starts_with("/redemption")) ids.push_back(one.get_header_value("X-REQUEST-ID"));
        return ids;
    }
    int before = 0;
};
constexpr auto kLink = "candlewren://promocode?name=GIFT";
}  // namespace

TEST_F(PromoCodesInPlay, GiveTheirRewardOnceEvenIfTheLinkIsOpenedAgain) {
    OpenLink(kLink);
    WaitFor([] { return Shown() && Shown()->IsOpen(); });
    EXPECT_EQ(DeepLinkService::Current()->PendingLinks().size(), 1U) << "closed now, the game would show it again";
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before);
    OpenLink(kLink);  // The player opens the link a second time.
    Shown()->OnBack();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 100);
    EXPECT_TRUE(DeepLinkService::Current()->PendingLinks().empty());
    WaitFor([] { return !Shown(); });

    OpenLink(kLink);
    WaitFor([] { return Shown() && Shown()->IsOpen(); });
    EXPECT_TRUE(UIService::Current()->GetShowedModel<PromoCodeModel>()->Reward.empty()) << "she has had it";
    Close();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 100);
}

TEST_F(PromoCodesInPlay, GiveTheirRewardOnlyOnTheMainIsland) {
    const auto go = [](const char* field) {
        TravelService::Current()->To(field);
        WaitFor([] { return !IsGameOpen(); });
        WaitFor(&IsGameOpen);
    };
    go("event1");
    OpenLink(kLink);
    Close();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before);
    go("main");
    Close();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 100);
}

TEST_F(PromoCodesInPlay, AreNotLostIfOpenedWhileTheGameReloads) {
    TravelService::Current()->To("main");
    WaitFor([] { return !IsGameOpen(); });
    OpenLink(kLink);
    WaitFor(&IsGameOpen);
    Close();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 100);
}

// The server counts the code at the first request, but the game receives a response only after several attempts.
TEST_F(PromoCodesInPlay, GiveTheirRewardEvenIfTheFirstResponsesAreLost) {
    server.Write("misbehave", "cut /redemption");
    OpenLink(std::string(kLink) + "&new-players=true");
    WaitFor([] { return UIService::Current()->IsShown(Message::kWindow); });
    // The code is only for new players. The player was new at the first request, but isn't any more.
    CurrencyHelper::Grant({{"Level", 2}});
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    EndAllOfASudden();
    WaitFor([&] { return Asked().size() == 2; });
    Pass(200);
    EXPECT_FALSE(UIService::Current()->IsShown(Message::kWindow)) << "she has heard of it";
    server.Write("misbehave", "slow 1 /redemption");
    EndAllOfASudden();
    WaitFor([&] { return Asked().size() == 3; });
    server.Write("misbehave", "");
    EndAllOfASudden();
    Close();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 100);
    const auto ids = Asked();
    EXPECT_EQ(ids, std::vector(ids.size(), ids.front()));
}

TEST_F(PromoCodesInPlay, UseANewRequestIdIfTheServerRejectsARepeatedOne) {
    server.Write("misbehave", "cut /redemption");
    OpenLink(std::string(kLink) + "&new-players=true");
    WaitFor([] { return UIService::Current()->IsShown(Message::kWindow); });
    CurrencyHelper::Grant({{"Level", 2}});
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    server.Write("misbehave", "once");
    EndAllOfASudden();
    Close();
    const auto ids = Asked();
    ASSERT_EQ(ids.size(), 3U);
    EXPECT_EQ(ids[0], ids[1]);
    EXPECT_NE(ids[1], ids[2]);
}

TEST_F(PromoCodesInPlay, GiveNothingIfTheServerSendsAnInvalidResponse) {
    const std::string coin = R"({"reward": [{"Currency": "Coins", "Amount": 1}])";
    server.Write("promo/LARGE.json", coin + R"(, "why": ")" + std::string(9 << 20, 'x') + "\"}");
    server.Write("promo/HALF.json", coin);
    server.Write("promo/WRONG.json", R"({"reward": {"Currency": ["Coins"], "Amount": "all"}})");
    for (const auto& [code, how] : {std::pair("GIFT", "nonsense"),
                                    {"GIFT", "refuse"},
                                    {"GIFT", "cut"},
                                    {"LARGE", ""},
                                    {"HALF", ""},
                                    {"WRONG", ""},
                                    {"NONE", ""}}) {
        SCOPED_TRACE(code + std::string(how));
        server.Write("misbehave", *how ? how + std::string(" /redemption") : "");
        const std::string link = "candlewren://promocode?name=" + std::string(code);
        OpenLink(link);
        WaitFor([] { return Shown() || UIService::Current()->IsShown(Message::kWindow); });
        if (Shown()) Shown()->OnBack();
        EXPECT_TRUE(ProfileService::Current()->SaveNow());
        EndAllOfASudden();
        EXPECT_EQ(CurrencyHelper::Balance("Coins"), before);
        DeepLinkService::Current()->Consume(link);
    }
}
