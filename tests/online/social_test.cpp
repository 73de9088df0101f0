// Tests gifts, wishes, levels of friends and posts over a real connection, and that responses are cached.
#include "online/social.h"
#include <gtest/gtest.h>
#include "bridge/facades.h"
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/native_stand_in.h"
#include "online/response_cache.h"
#include "server/server.h"
#include "support/signed_in.h"
#include "support/storage.h"
#include "support/wire.h"

namespace {
constexpr auto kHelper = "com.ostrivane.vospreygoog.QuorHelper";

struct Social : Storage {
    void SetUp() override {
        DeviceClock::Hold(DeviceClock::UtcNow());
        Native::Use(device);
        Addresses::UseServer(server.Address());
        LoginService::SetManager(New<SignedIn>("Mila"));
        for (const char* who : {"Mila", "Otto", "Ada"})
            server.Write("accounts/" + std::string(who) + ".json", R"({"backendToken": "key"})");
        SignInAs("Mila");
        KVOSDK::kvoQuor::presentSignIn();
    }
    void TearDown() override {
        SignInAs("");
        Addresses::UseServer("");
        Services::RemoveAll();
        Native::Use(nullptr);
        DeviceClock::Release();
    }
    template <class Response, class Ask>
    Response Get(Ask ask) {
        std::optional<Response> response;
        ask(Always{[&](const Response& r) {
            EXPECT_FALSE(response);
            response = r;
        }});
        WaitFor([&] { return response.has_value(); });
        return *response;
    }
    GiftSendResponse Send(const std::vector<GiftSendRequestItem>& gifts) {
        return Get<GiftSendResponse>([&](auto done) { social->GiftSendAsync(gifts, {.To = {"Otto"}}, done); });
    }
    GiftGetResponse Gifts() {
        return Get<GiftGetResponse>([&](auto done) { social->GiftGetAsync(done); });
    }
    SocialResponse SetLevel(const std::string& level) {
        return Get<SocialResponse>([&](auto done) { social->UserPositionSetAsync(1, level, done); });
    }
    std::string LevelsIn(int world) {
        const auto all = Get<UserPositionGetResponse>([&](auto done) { social->UserPositionGetAsync(world, done); });
        std::string levels = all.IsOk() ? "" : "error";
        for (const auto& one : all.Items) levels += one.SocialId + one.Level + " ";
        return levels;
    }
    std::shared_ptr<NativeStandIn> device = std::make_shared<NativeStandIn>();
    GameServer server{temp.path / "server"};
    std::shared_ptr<SocialManager> social = New<SocialManager>();
};

TEST_F(Social, GiftsAndWishesAreSentInOneRequest) {
    const auto sent = Send({{.SocialIdTo = "Otto", .ItemType = "Coins", .Amount = 5},
                            {.SocialIdTo = "Mila", .ItemType = "Mana", .Amount = 7, .IsRequest = true},
                            {.SocialIdTo = "Mila", .ItemType = "Mana", .Amount = 8, .RequestId = 5}});
    ASSERT_EQ(sent.Items.size(), 3U);
    EXPECT_EQ(sent.Items[0].Status, GiftSendStatus::Created);
    EXPECT_TRUE(sent.Items[1].IsRequest);
    EXPECT_EQ(sent.Items[2].Status, GiftSendStatus::Cooldown) << "nobody wishes for that";
    const auto gifts = Gifts();
    ASSERT_EQ(gifts.Items.size(), 1U);
    EXPECT_TRUE(gifts.Items[0].IsRequest);
    EXPECT_EQ(gifts.Items[0].Amount, 7);

    const int asked = server.Asked("/v3/gift/send");
    const auto nonsense = Send({{.SocialIdTo = "Otto", .ItemType = "Coins", .IsRequest = true, .RequestId = 5}});
    EXPECT_EQ(nonsense.Code, SocialCode::ExceptionError);
    EXPECT_EQ(server.Asked("/v3/gift/send"), asked);

    const auto many = Send(std::vector<GiftSendRequestItem>(40, {.SocialIdTo = "Otto", .ItemType = "Coins"}));
    EXPECT_EQ(many.Items.size(), 40U) << "too long for a field";
    EXPECT_FALSE(server.Requests().back().has_param("payload"));
}

TEST_F(Social, GiftsAreCachedFor30SecondsUnlessThePlayerTakesSome) {
    for (const char* name : {"gifts/a.json", "gifts/b.json", "gifts/c.json"})
        server.Write(name, R"({"from": "Otto", "to": "Mila", "item": "Coins", "amount": 50})");
    const auto first = Gifts().Items;
    ASSERT_EQ(first.size(), 3U);
    EXPECT_EQ(Gifts().Items.size(), 3U);
    EXPECT_EQ(server.Asked("/v3/gift/get"), 1);
    const auto taken = Get<GiftConsumeResponse>(
        [&](auto done) { social->GiftConsumeAsync({first[0].Id, first[1].Id, "12345"}, done); });
    EXPECT_EQ(taken.ConsumedCount, 2);
    EXPECT_EQ(taken.Items.size(), 2U);
    EXPECT_EQ(Gifts().Items.size(), 1U);
    DeviceClock::Step(TimeSpan::Of(31));
    Gifts();
    EXPECT_EQ(server.Asked("/v3/gift/get"), 3);
    LoginService::SetManager(New<SignedIn>("Otto"));
    EXPECT_TRUE(Gifts().Items.empty()) << "they are another's";
}

TEST_F(Social, LevelsOfFriendsAreCachedForEachWorld) {
    server.Write("positions/Otto.json", R"({"1": "12", "2": "3"})");
    EXPECT_TRUE(SetLevel("7").IsOk());
    EXPECT_EQ(JsonText::Parse(*server.Read("positions/Mila.json"))->at("1"), "7");
    EXPECT_EQ(LevelsIn(1), "Otto12 ");
    server.Write("positions/Otto.json", R"({"1": "13", "2": "4"})");
    EXPECT_EQ(LevelsIn(1), "Otto12 ");
    EXPECT_EQ(LevelsIn(2), "Otto4 ");
    DeviceClock::Step(TimeSpan::Of(301));
    for (const char* how : {"refuse /v3/user-position", "cut /v3/user-position", "refuse /facebook"}) {
        SCOPED_TRACE(how);
        server.Write("misbehave", how);
        ResponseCache::Drop(ResponseCache::kFriends);
        EXPECT_EQ(LevelsIn(2), "Otto4 ") << "an old answer has to do";
        EXPECT_EQ(LevelsIn(1), "error") << "there is none for that world";
        EXPECT_EQ(SetLevel("8").IsOk(), std::string_view(how).ends_with("facebook"));
    }
    server.Write("misbehave", "");
    EXPECT_EQ(LevelsIn(1), "Otto13 ");
}

TEST_F(Social, PostsReportSuccessCancellationOrTheKindOfError) {
    const auto post = [&] {
        return Get<SpamSocialResponse>(
            [&](auto done) { social->PostAsync(AppRequest{.Message = "Hello", .To = {"Otto", "Ada"}}, done); });
    };
    const auto posted = post();
    EXPECT_TRUE(posted.IsOk()) << posted.ToText();
    EXPECT_EQ(posted.AffectedUserIds, (std::vector<std::string>{"Otto", "Ada"}));
    const Json seen = *JsonText::Parse(server.Read("posts/" + posted.RequestId + ".json").value_or("{}"));
    EXPECT_EQ(seen.value("apprequestmessage", ""), "Hello");

    const struct {
        const char* answer;
        SocialCode code;
        int sub_code;
    } cases[] = {
        {R"({"error": "", "cancelled": true, "raw": ""})", SocialCode::Error, -1},
        {R"({"error": "", "cancelled": true, "raw": "{\"cancelled\": true}"})", SocialCode::Canceled, -1},
        {R"({"error": "Couldn't resolve host name", "raw": ""})", SocialCode::ConnectionError, -1},
        {R"({"error": "no", "raw": "{\"error\": {\"code\": 190, \"type\": \"OAuthException\", \"error_subcode\": 463}}"})",
         SocialCode::AuthError, 463},
        {"nonsense", SocialCode::ExceptionError, -1},
    };
    for (const auto& [answer, code, sub_code] : cases) {
        SCOPED_TRACE(answer);
        device->On(kHelper, "OpenFacebookDialog", [text = Codecs::ToBase64(answer)](const NativeValues& asked) {
            Native::Send(std::get<std::string>(asked.at(1)), std::get<std::string>(asked.at(2)),
                         std::get<std::string>(asked.at(3)) + "|" + text);
            return NativeValue();
        });
        const auto response = post();
        EXPECT_EQ(response.Code, code);
        EXPECT_EQ(response.SubCode, sub_code);
    }
    EXPECT_FALSE(Get<SocialResponse>([&](auto done) { social->InviteAsync(done); }).IsOk());
    for (const auto& [code, known] : {std::pair{250, 200}, {190, 190}, {1609005, 1609005}, {3, -2}})
        EXPECT_EQ(SocialResponseCodes::GetCode(code), known);
}

TEST_F(Social, ErrorsHideAccessTokens) {
    const SocialResponse refused{SocialCode::Error, 1, "Malformed access token Mila, key"};
    EXPECT_EQ(refused.ToText(), "code: Error, subcode: 1, error: Malformed access token ..., ...");
}
}  // namespace
