#include "live/promo_codes.h"
#include <gtest/gtest.h>
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "economy/currency_helper.h"
#include "engine/draw/drawing.h"
#include "engine/system/native_stand_in.h"
#include "quests/quest_save.h"
#include "server/server.h"
#include "support/opened_game.h"
#include "support/texts.h"
#include "support/wire.h"

using Status = PromoCodeValidationStatus;

TEST(DeepLinks, AreReadStrictly) {
    const auto link = DeferredLink::Parse("x://host/promo%20code?n=A%20B+C&a=1=2");
    ASSERT_TRUE(link);
    EXPECT_EQ(link->Path, (std::vector<std::string>{"host", "promo code"}));
    EXPECT_EQ(link->GetParam("n"), "A B C");
    EXPECT_EQ(link->GetParam("a"), "1");
    EXPECT_EQ(DeferredLink::Parse("x://promocode?a=1")->LastPathStep(), "promocode");
    for (const auto* text : {"", "x://promocode", "x://promocode?", "a://b://c?d=1", "x://h/p?a=1&a=2", "x://h/p?a",
                             "://h?a=1", "x://?a=1", "x:///?a=1", "promocode?a=1"})
        EXPECT_FALSE(DeferredLink::Parse(text)) << text;
    EXPECT_TRUE(DeferredLink::Create("Error: Can't get one link data")->IsError());
    EXPECT_FALSE(DeferredLink::Create(R"({"deepLinkString": 5})"));
}

namespace {
struct PromoCodes : testing::Test {
    PromoCodes() { Addresses::UseServer(server.Address()); }
    ~PromoCodes() override { Addresses::UseServer(""); }
    Status Redeem(std::string_view code, std::string_view player = "mila") {
        auto request = DeepLinkPromoCodeHandler::Request(code, player);
        if (!request) return Status::Unknown;
        std::optional<Status> status;
        Http::Send(std::move(*request),
                   Always{[&](const HttpAnswer& answer) { status = DeepLinkPromoCodeHandler::Classify(answer); }});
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

TEST_F(PromoCodes, AreWorthWhatTheServiceSays) {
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

TEST_F(PromoCodes, NeverLeadTheRequestElsewhere) {
    for (const auto* code : {"", ".", "..", "a/b", "a\\b", "a?b", "a#b", "a%2Fb", "a\nb"})
        EXPECT_FALSE(DeepLinkPromoCodeHandler::Request(code, "mila")) << code;
    EXPECT_FALSE(DeepLinkPromoCodeHandler::Request("GIFT", ""));
    Addresses::UseServer("");
    EXPECT_FALSE(DeepLinkPromoCodeHandler::Request("GIFT", "mila"));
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
        Addresses::UseServer("");  // it would wait for the time, and here none passes
        OpenGame(profile);
        Addresses::UseServer(server.Address());
        server.Write("promo/GIFT.json", kGift);
    }
    ~PromoCodesInPlay() override { Native::Use(nullptr); }
    static Handle<Window> Shown() { return UIService::Current()->GetShowed(PromoCodeModel::kWindow); }
};
}  // namespace

TEST_F(PromoCodesInPlay, GiveTheirPresentOnceHoweverItEnds) {
    const int before = CurrencyHelper::Balance("Coins");
    OpenLink("candlewren://promocode?name=GIFT");
    WaitFor([] { return Shown() && Shown()->IsOpen(); });
    EXPECT_EQ(DeepLinkService::Current()->PendingLinks().size(), 1U) << "closed now, the game would show it again";
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before);
    Shown()->OnBack();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 100);
    EXPECT_TRUE(DeepLinkService::Current()->PendingLinks().empty());
    WaitFor([] { return !Shown(); });

    OpenLink("candlewren://promocode?name=GIFT&again=1");
    WaitFor([] { return Shown() && Shown()->IsOpen(); });
    Shown()->OnBack();
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 100) << "she has had it";
}
