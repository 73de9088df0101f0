// Tests requests to the game's server, and how the game reads the responses, over a real connection.
#include "online/backend.h"
#include <gtest/gtest.h>
#include "core/addresses.h"
#include "core/login.h"
#include "engine/base/json.h"
#include "engine/scene/frame.h"
#include "server/server.h"
#include "support/storage.h"

namespace {
const GameServer::Answers answers[]{
    {"POST", "/v3/test/object", [](auto&, auto&, auto& a) { GameServer::Result(a, R"({"status": "ok same"})"); }},
    {"POST", "/v3/test/text", [](auto&, auto&, auto& a) { GameServer::Result(a, R"("ok")"); }},
    {"POST", "/v3/test/error",
     [](auto&, auto&, auto& a) {
         a.status = 500;
         GameServer::Error(a, 666001, "x");
     }},
    {"POST", "/v3/test/moved", [](auto&, auto&, auto& a) { a.set_redirect("/v3/test/text"); }},
};

struct Player : ILogin {
    bool IsLoggedIn() const override { return true; }
    std::string UserId() const override { return "mila"; }
    std::string SupportId() const override { return "7"; }
    std::optional<std::string> BackendToken() const override { return "key"; }
    void LogIn(std::string_view) override {}
};

struct BackendTest : Storage {
    void SetUp() override { Addresses::UseServer(server.Address()); }
    void TearDown() override { Addresses::UseServer(""); }
    BackendResponse Ask(BackendRequest request) {
        std::optional<BackendResponse> response;
        const auto call = Backend::Send(std::move(request), Always{[&](const BackendResponse& r) {
                                            EXPECT_FALSE(response);
                                            response = r;
                                        }});
        EXPECT_FALSE(response) << "never inside the call";
        while (!call.Finished()) {
            Frame::Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return response.value_or(BackendResponse{});
    }
    GameServer server{temp.path};
};

TEST_F(BackendTest, DistinguishesResultsErrorsAndConnectionFailures) {
    const auto object = Ask({"/test/object"});
    EXPECT_TRUE(object.IsOk);
    EXPECT_EQ(object.ResultAsText, R"({"status":"ok same"})");
    EXPECT_EQ(object.ResultAsJson().at("status"), "ok same");
    const auto text = Ask({"test/text"});
    EXPECT_TRUE(text.IsOk);
    EXPECT_EQ(text.ResultAsText, "ok");
    EXPECT_EQ(text.Code, -1);

    const auto error = Ask({"test/error"});
    EXPECT_FALSE(error.IsOk || error.IsConnectionError);
    EXPECT_EQ(error.ErrorAsText, "x");
    EXPECT_EQ(error.Code, 666001);
    EXPECT_FALSE(Ask({"test/moved"}).IsOk) << "nobody else is told who plays";

    for (const auto& [how, patience, silent] :
         {std::tuple{"nonsense", 60.0, false}, {"refuse", 60.0, false}, {"cut", 60.0, true}, {"slow 60", 0.3, true}}) {
        server.Write("misbehave", how);
        const auto response = Ask({.Endpoint = "test/text", .TimeOut = patience});
        EXPECT_FALSE(response.IsOk) << how;
        EXPECT_EQ(response.IsConnectionError, silent) << how;
    }
}

TEST_F(BackendTest, RequestsHaveTheirFieldsAndThePlayersIdAndToken) {
    Ask({.Endpoint = "test/text", .Fields = {{"a", "1"}, {"none", {}}}});
    LoginService::SetManager(New<Player>());
    Ask({.Endpoint = "test/text", .Fields = {{"a", "1"}}, .Body = "long"});
    Ask({.Endpoint = "test/text", .RawData = std::string("\0x", 2), .Headers = {{"X-User-Token", {}}}});
    const auto asked = server.Requests();
    ASSERT_EQ(asked.size(), 3u);
    EXPECT_EQ(asked[0].get_param_value("a"), "1");
    EXPECT_FALSE(asked[0].has_param("none"));
    EXPECT_EQ(asked[0].get_header_value("X-Client-Protocol"), "v3");
    EXPECT_FALSE(asked[0].has_header("X-User-Id"));
    EXPECT_EQ(GameServer::Field(asked[1], "a"), "1");
    EXPECT_EQ(GameServer::Field(asked[1], "body"), "long");
    EXPECT_EQ(asked[1].get_header_value("X-User-Token"), "key");
    EXPECT_EQ(GameServer::Field(asked[2], "raw"), std::string("\0x", 2));
    EXPECT_EQ(asked[2].get_header_value("X-User-Id"), "mila");
    EXPECT_FALSE(asked[2].has_header("X-User-Token")) << "the caller's word counts, also when it is none";
}

TEST_F(BackendTest, TestServerFailsToStartIfItsPortIsTaken) {
    const int port = std::stoi(server.Address().substr(server.Address().rfind(':') + 1));
    EXPECT_THROW(GameServer(temp.path, port), std::runtime_error);
}
}  // namespace
