#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <chrono>
#include "engine/scene/frame.h"
#include "engine/system/http.h"
#include "support/http_server.h"

using testing::HasSubstr;
using testing::Not;
using Outcome = HttpResponse::Outcome;

namespace {
std::string Route(const std::string& request) {
    const std::string path = request.substr(0, request.find(" HTTP/"));
    const auto is = [&](const char* end) { return path.ends_with(end); };
    if (is("/wait")) return {};
    if (is("/missing")) return HttpServer::Answer(404, "not here");
    if (is("/large")) return HttpServer::Answer(200, std::string(100'000, 'x'));
    if (is("/circle")) return HttpServer::Answer(302, "", "Location: /circle\r\n");
    if (is("/moved")) return HttpServer::Answer(302, "moved", "Location: /hello\r\nX-Old: 1\r\n");
    if (is("/file")) return HttpServer::Answer(302, "", "Location: file:///etc/hostname\r\n");
    if (is("/to-odd")) return HttpServer::Answer(302, "go", "Location: /odd\r\n");
    if (is("/odd")) return "HTTP/1.1 200 X\r\n 02 Connection: close\r\nContent-Length: 11\r\nX-A: b\r\n\r\nhello hello";
    if (is("/cut")) return "HTTP/1.1 200 X\r\nContent-Length: 10\r\n\r\nhalf";
    return HttpServer::Answer(200, "hello", "X-Kind:  a b \r\n");
}

class HttpTest : public testing::Test {
protected:
    struct Asker : Object {
        std::vector<HttpResponse> answers;
        void OnAnswer(const HttpResponse& a) { answers.push_back(a); }
    };
    // Runs frames until the call has finished, and three more, in which a second response would arrive.
    HttpResponse Wait(const HttpCall& call) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!call.Finished() && std::chrono::steady_clock::now() < end) Step();
        for (int i = 0; i < 3; ++i) Step();
        EXPECT_EQ(asker->answers.size(), 1u);
        return asker->answers.empty() ? HttpResponse{} : std::exchange(asker->answers, {}).front();
    }
    static void Step() {
        Frame::Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    HttpResponse Ask(HttpRequest r) { return Wait(Http::Send(std::move(r), {asker.get(), &Asker::OnAnswer})); }
    HttpResponse Get(const std::string& url) { return Wait(Http::Get(url, {asker.get(), &Asker::OnAnswer})); }
    std::string Sent(HttpRequest r) {
        r.url = server.Url("/post");
        EXPECT_EQ(Ask(std::move(r)).status, 200);
        return server.Requests().back();
    }
    std::shared_ptr<Asker> asker = New<Asker>();
    HttpServer server{Route};
};
}  // namespace

TEST_F(HttpTest, TheResponseArrivesOnceInALaterFrame) {
    const auto call = Http::Get(server.Url("/hello"), {asker.get(), &Asker::OnAnswer});
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_TRUE(asker->answers.empty());
    EXPECT_FALSE(call.Finished());
    const auto a = Wait(call);
    EXPECT_EQ(a.outcome, Outcome::Answered);
    EXPECT_EQ(a.body, "hello");
    EXPECT_EQ(a.headers.Get("x-KIND"), "a b");
    EXPECT_TRUE(a.Good());
}

TEST_F(HttpTest, DistinguishesErrorStatusesFailuresAndTimeouts) {
    const auto missing = Get(server.Url("/missing"));
    EXPECT_EQ(missing.outcome, Outcome::Answered);
    EXPECT_EQ(missing.status, 404);
    EXPECT_EQ(missing.body, "not here");
    EXPECT_EQ(missing.error, "the server responded with status 404");
    EXPECT_FALSE(missing.Good());

    for (const auto& url : {std::string("http://127.0.0.1:1/"), std::string("file:///etc/hostname"),
                            std::string("ftp://127.0.0.1/"), std::string("no address at all"), server.Url("/cut"),
                            server.Url("/circle"), server.Url("/file"), server.Url("/hello HTTP/1.1\r\nX-Evil: 1")}) {
        const auto a = Get(url);
        EXPECT_EQ(a.outcome, Outcome::Failed) << url;
        EXPECT_EQ(a.status, 0) << url;
        EXPECT_EQ(a.body, "") << url;
        EXPECT_NE(a.error, "") << url;
    }
    EXPECT_EQ(Wait(Http::Get(server.Url("/wait"), {asker.get(), &Asker::OnAnswer}, 0.1)).outcome, Outcome::TimedOut);
}

TEST_F(HttpTest, AbortedRequestsStillCallTheCallbackOnce) {
    const auto call = Http::Get(server.Url("/wait"), {asker.get(), &Asker::OnAnswer});
    for (int i = 0; i < 20; ++i) Step();
    call.Abort();
    call.Abort();
    EXPECT_TRUE(asker->answers.empty());
    EXPECT_EQ(Wait(call).outcome, Outcome::Aborted);
    call.Abort();
}

TEST_F(HttpTest, DestroyedObjectsReceiveNoResponse) {
    const auto call = Http::Get(server.Url("/hello"), {asker.get(), [] { ADD_FAILURE(); }});
    asker.reset();
    ObjectDeleter::EndFrame();  // Destroys the Asker before the response can arrive.
    while (!call.Finished()) Step();
    asker = New<Asker>();
}

TEST_F(HttpTest, SendsFormFieldsInTheirOrder) {
    const std::vector<HttpRequest::Field> fields{{"z", "a b&ö"}, {"none", {}}, {"a", ""}};
    const std::string plain = Sent({.method = "POST", .form = fields});
    EXPECT_THAT(plain, HasSubstr("\r\n\r\nz=a+b%26%C3%B6&a="));
    EXPECT_THAT(plain, HasSubstr("Content-Type: application/x-www-form-urlencoded"));

    const std::string parts = Sent({.method = "POST", .form = fields, .multipart = true});
    EXPECT_THAT(parts, HasSubstr("multipart/form-data"));
    EXPECT_THAT(parts, HasSubstr("name=\"z\"\r\n\r\na b&ö\r\n"));
    EXPECT_THAT(parts, Not(HasSubstr("none")));
    EXPECT_LT(parts.find("name=\"z\""), parts.find("name=\"a\""));

    const std::string raw = Sent({.method = "POST", .form = {{{"id", "1"}, {"raw", std::string("\0\xFF", 2), true}}}});
    EXPECT_THAT(raw, HasSubstr("name=\"raw\"; filename="));
    EXPECT_THAT(raw, HasSubstr(std::string("\r\n\r\n\0\xFF\r\n", 8)));
}

TEST_F(HttpTest, SendsTheBodyWithPutButNotWithGet) {
    EXPECT_THAT(Sent({.method = "PUT", .headers = {{"Content-Type", "application/json"}}, .body = "{}"}),
                testing::AllOf(testing::StartsWith("PUT /post"), testing::EndsWith("\r\n\r\n{}"),
                               HasSubstr("Content-Type: application/json")));
    EXPECT_THAT(Sent({.body = "left out"}), testing::AllOf(testing::StartsWith("GET "), Not(HasSubstr("left out"))));
}

TEST_F(HttpTest, HeadRequestsReturnOnlyTheHeaders) {
    const auto a = Ask({.url = server.Url("/large"), .method = "HEAD"});
    EXPECT_THAT(server.Requests().back(), testing::StartsWith("HEAD /large"));
    EXPECT_TRUE(a.Good());
    EXPECT_EQ(a.headers.Get("Content-Length"), "100000");
    EXPECT_EQ(a.body, "");
}

TEST_F(HttpTest, ASlowResponseDoesNotDelayOtherRequests) {
    const auto slow = Http::Get(server.Url("/wait"), {asker.get(), &Asker::OnAnswer});
    const auto first = Http::Get(server.Url("/missing"), {asker.get(), &Asker::OnAnswer}),
               second = Http::Get(server.Url("/hello"), {asker.get(), &Asker::OnAnswer});
    while (!first.Finished() || !second.Finished()) Step();
    EXPECT_FALSE(slow.Finished());
    EXPECT_EQ(asker->answers.size(), 2u);
    asker->answers.clear();
    slow.Abort();
    EXPECT_EQ(Wait(slow).outcome, Outcome::Aborted);
}

TEST_F(HttpTest, EmptyHeadersAreNotSentNorReplacedByDefaults) {
    HttpHeaders headers{{"X-User-Id", {}}, {"X-User-Token", ""}, {"X-Own", "1"}};
    headers.AddMissing("x-user-id", "session");
    headers.AddMissing("X-User-Token", "session");
    headers.AddMissing("X-More", "2");
    const std::string sent = Sent({.headers = headers});
    EXPECT_THAT(sent, Not(HasSubstr("X-User")));
    EXPECT_THAT(sent, Not(HasSubstr("session")));
    EXPECT_THAT(sent, HasSubstr("X-Own: 1\r\n"));
    EXPECT_THAT(sent, HasSubstr("X-More: 2\r\n"));

    EXPECT_EQ(Ask({.url = server.Url("/post"), .headers = {{"X-A", "1\r\nX-Evil: 2"}}}).outcome, Outcome::Failed);
}

TEST_F(HttpTest, FollowsRedirectsButSendsNoSecretsToAnotherServer) {
    const auto moved = Ask({.url = server.Url("/moved"), .headers = {{"X-Token", "secret"}}});
    EXPECT_EQ(moved.body, "hello");
    EXPECT_EQ(moved.headers.Get("X-Old"), "");
    EXPECT_THAT(server.Requests().back(), HasSubstr("secret"));

    for (const int status : {302, 307}) {
        HttpServer other([&](const std::string&) {
            return HttpServer::Answer(status, "", "Location: " + server.Url("/hello") + "\r\n");
        });
        const auto before = server.Requests().size();
        const auto a =
            Ask({.url = other.Url("/"), .method = "POST", .headers = {{"X-Token", "secret"}}, .body = "secret"});
        EXPECT_EQ(a.outcome, status == 302 ? Outcome::Answered : Outcome::Failed);
        EXPECT_EQ(server.Requests().size(), before + (status == 302));
        EXPECT_THAT(server.Requests().back(),
                    testing::AnyOf(Not(HasSubstr("secret")), testing::StartsWith("GET /hello")));
    }
    EXPECT_THAT(server.Requests().back(), Not(HasSubstr("secret")));
}

TEST_F(HttpTest, InvalidResponseHeadersDoNotBlockTheRequest) {
    EXPECT_NE(Get(server.Url("/odd")).outcome, Outcome::TimedOut);
    EXPECT_NE(Get(server.Url("/to-odd")).outcome, Outcome::TimedOut);
}

TEST_F(HttpTest, LimitsTheResponseSizeAndReportsProgress) {
    EXPECT_EQ(Ask({.url = server.Url("/large"), .most = 99'999}).error, "the response is too large");

    std::vector<std::int64_t> bytes;
    const auto call = Http::Send({.url = server.Url("/large")}, {asker.get(), &Asker::OnAnswer},
                                 Always{[&](float part, std::int64_t n) {
                                     EXPECT_LE(part, 1);
                                     bytes.push_back(n);
                                 }});
    EXPECT_TRUE(bytes.empty());
    EXPECT_EQ(Wait(call).body.size(), 100'000u);
    ASSERT_FALSE(bytes.empty());
    const auto told = bytes.size();
    Step();
    EXPECT_EQ(bytes.size(), told) << "progress after the answer";
    EXPECT_TRUE(std::is_sorted(bytes.begin(), bytes.end()));
}
