#include <gtest/gtest.h>
#include <thread>
#include "engine/base/json.h"
#include "engine/scene/frame.h"
#include "engine/system/native_stand_in.h"

namespace {
class NativeTest : public testing::Test {
protected:
    struct Receiver : Object {
        std::vector<std::string> texts;
        void OnText(const std::string& text) { texts.push_back(text); }
    };
    NativeTest() { Native::Use(stand_in); }
    ~NativeTest() override { Native::Use(nullptr); }
    std::shared_ptr<NativeStandIn> stand_in = std::make_shared<NativeStandIn>();
    std::shared_ptr<Receiver> receiver = New<Receiver>();
};
}  // namespace

TEST_F(NativeTest, ArgumentsKeepTheirTypes) {
    stand_in->On("a.Class", "all");
    Native::Call("a.Class", "all", true, 1, std::int64_t{2}, 0.5f, 0.5, "text", nullptr, std::optional<std::string>(),
                 std::vector<float>{1, 2});
    const NativeValues expected{true, std::int32_t{1},         std::int64_t{2}, 0.5f, 0.5, std::string("text"), {},
                                {},   std::vector<float>{1, 2}};
    EXPECT_EQ(stand_in->native_calls.back().arguments, expected);
}

TEST_F(NativeTest, CallsReturnTheRequestedTypeOrThrow) {
    stand_in->Add(
        {{"C", {{"yes", true}, {"many", {{"long", 5}}}, {"name", "n"}, {"none", nullptr}, {"texts", {"a", "b"}}}}});
    EXPECT_TRUE(Native::Call<bool>("C", "yes"));
    EXPECT_EQ(Native::Call<std::int64_t>("C", "many"), 5);
    EXPECT_EQ(Native::Call<std::string>("C", "name"), "n");
    EXPECT_EQ(Native::Call<std::optional<std::string>>("C", "none"), std::nullopt);
    EXPECT_EQ(Native::Call<std::vector<std::string>>("C", "texts").size(), 2u);
    EXPECT_THROW(Native::Call<int>("C", "many"), NativeError);
    EXPECT_THROW(Native::Call("C", "missing"), NativeError);
    EXPECT_THROW(Native::Call("Missing", "yes"), NoNativeClass);
    EXPECT_THROW(stand_in->Add({{"C", {{"bad", {{"what", 1}}}}}}), NativeError);
}

TEST_F(NativeTest, MessagesArriveInOrderInALaterFrame) {
    Native::Receive("[Object]", "OnText", {receiver.get(), &Receiver::OnText});
    stand_in->Add(
        {{"C",
          {{"ask", {{"result", 1}, {"sends", {{"[Object]", "OnText", "$2|ok$$"}, {"[Object]", "OnText", "$9$1"}}}}}}}});
    EXPECT_EQ(Native::Call<int>("C", "ask", 7, "pid"), 1);
    std::thread([] { Native::Send("[Object]", "OnText", "from elsewhere"); }).join();
    EXPECT_TRUE(receiver->texts.empty());
    Frame::Step(0.1);
    EXPECT_EQ(receiver->texts, (std::vector<std::string>{"pid|ok$$", "7", "from elsewhere"}));
}

TEST_F(NativeTest, MessagesWithoutAReceiverAreDropped) {
    Native::Receive("A", "OnText", {receiver.get(), &Receiver::OnText});
    receiver = New<Receiver>();
    Frame::Step(0.1);
    Native::Send("A", "OnText", "late");
    Native::Send("B", "OnText", "lost");
    Frame::Step(0.1);
    EXPECT_TRUE(receiver->texts.empty());
    Native::Receive("A", "OnText", {receiver.get(), &Receiver::OnText});
    Native::Send("A", "OnText", "here");
    Frame::Step(0.1);
    EXPECT_EQ(receiver->texts, std::vector<std::string>{"here"});
}

TEST_F(NativeTest, OpensWebAddressesButNoLocalFiles) {
    std::vector<std::string> opened;
    stand_in->open_url = [&](const std::string& url) {
        opened.push_back(url);
        return true;
    };
    EXPECT_TRUE(Native::Side().OpenUrl("https://example.com/a?b=1"));
    for (const auto* url : {"file:///etc/passwd", "FILE:/etc/passwd", "/bin/ls", "--help", ""})
        EXPECT_FALSE(Native::Side().OpenUrl(url)) << url;
    EXPECT_EQ(opened.size(), 1u);
}

TEST_F(NativeTest, ReportsTheDevicesModelSystemIdAndMemory) {
    const auto facts = Native::Side().Facts();
    EXPECT_FALSE(facts.model.empty() || facts.platform.empty() || facts.system.empty());
    EXPECT_EQ(facts.id.size(), 32u);
    EXPECT_EQ(facts.id, Native::Side().Facts().id);
    EXPECT_GT(facts.used_mb, 1);
    EXPECT_GT(facts.memory_mb, facts.used_mb);
    stand_in->online = false;
    EXPECT_FALSE(Native::Side().Online());
}
