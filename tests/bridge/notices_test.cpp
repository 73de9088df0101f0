#include <gtest/gtest.h>
#include <algorithm>
#include <functional>
#include "bridge/message_pump.h"
#include "bridge/notification_center.h"
#include "bridge/stand_in.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/system/native_stand_in.h"

using KVOSDK::NotificationCenter;

namespace {
struct Listener : Object {
    std::vector<std::string> heard, others;
    std::function<void()> then;
    void Hear(const std::string& text) {
        heard.push_back(text);
        if (then) then();
    }
    void HearOther(const std::string& text) { others.push_back(text); }
};

class NoticesTest : public testing::Test {
protected:
    NoticesTest() { Native::Use(platform); }
    ~NoticesTest() override {
        Scene::Clear();
        NotificationCenter::ResetInstance();
        Native::Use(nullptr);
    }
    int Calls(const std::string& method) const {
        return static_cast<int>(std::ranges::count(platform->native_calls, method, &NativeStandIn::NativeCall::method));
    }
    static void Raise(const std::string& message) { center().RaiseNativeMessageToHandlerSet(message); }
    static NotificationCenter& center() { return NotificationCenter::Instance(); }
    std::shared_ptr<NativeStandIn> platform = std::make_shared<NativeStandIn>();
    std::shared_ptr<Listener> listener = New<Listener>();
};
}  // namespace

TEST_F(NoticesTest, ANotificationIsRegisteredOnThePlatformWhileItHasObservers) {
    center().AddObserver({listener.get(), &Listener::Hear}, "A");
    center().AddObserver({listener.get(), &Listener::Hear}, "A");
    center().AddObserver({listener.get(), &Listener::HearOther}, "A");
    EXPECT_EQ(Calls("AddObserver"), 1);
    Raise(R"({"name":"A","arg":"x"})");
    EXPECT_EQ(listener->heard, std::vector<std::string>{"x"});
    center().RemoveObserver({listener.get(), &Listener::Hear}, "A");
    center().RemoveObserver({listener.get(), &Listener::Hear}, "A");
    EXPECT_EQ(Calls("RemoveObserver"), 0);
    center().RemoveObserver({listener.get(), &Listener::HearOther}, "A");
    EXPECT_EQ(Calls("RemoveObserver"), 1);
}

TEST_F(NoticesTest, AFailedRegistrationCanBeRetried) {
    bool refuses = true;
    platform->On("com.ostrivane.kvotolmandroid.notifications.NotificationCenterTolmWrapper", "AddObserver",
                 [&](const NativeValues&) -> NativeValue {
                     if (std::exchange(refuses, false)) throw NativeError("not now");
                     return {};
                 });
    EXPECT_THROW(center().AddObserver({listener.get(), &Listener::Hear}, "A"), NativeError);
    center().AddObserver({listener.get(), &Listener::Hear}, "A");
    Raise(R"({"name":"A","arg":"x"})");
    EXPECT_EQ(listener->heard.size(), 1U);
}

TEST_F(NoticesTest, ArgumentsArriveAsTheyWereSent) {
    const std::pair<const char*, const char*> cases[]{
        {R"({"name":"A","arg":""})", ""},
        {R"({"name":"A"})", ""},
        {R"({"arg" : {"a": {"b":1 }, "c":"}\"{"}, "name":"A"})", R"({"a": {"b":1 }, "c":"}\"{"})"},
        {R"({"name":"NOTIFICATION_PURCHASE_SUCCEEDED_WITH_RECEIPT","arg":"eyJhIjoxfQ=="})", R"({"a":1})"},
        {R"({"name":"NOTIFICATION_PURCHASE_SUCCEEDED_WITH_RECEIPT","arg":{"b":2}})", R"({"b":2})"}};
    for (const auto* name : {"A", "NOTIFICATION_PURCHASE_SUCCEEDED_WITH_RECEIPT"})
        center().AddObserver({listener.get(), &Listener::Hear}, name);
    for (const auto& [message, expected] : cases) {
        listener->heard.clear();
        Raise(message);
        EXPECT_EQ(listener->heard, std::vector<std::string>{expected}) << message;
    }
    listener->heard.clear();
    for (const auto* lost : {"", "[]", "{", R"({"arg":"x"})", R"({"name":"B","arg":"x"})",
                             R"({"name":"NOTIFICATION_PURCHASE_SUCCEEDED_WITH_RECEIPT","arg":"?"})"})
        Raise(lost);
    EXPECT_TRUE(listener->heard.empty());
}

// If an observer removes itself while it is called, the observers after it miss the current notification.
TEST_F(NoticesTest, ObserversAfterOneThatRemovesItselfMissTheNotification) {
    center().AddObserver({listener.get(), &Listener::Hear}, "A");
    center().AddObserver({listener.get(), &Listener::HearOther}, "A");
    listener->then = [&] { center().RemoveObserver({listener.get(), &Listener::Hear}, "A"); };
    Raise(R"({"name":"A","arg":"1"})");
    Raise(R"({"name":"A","arg":"2"})");
    EXPECT_EQ(listener->heard, std::vector<std::string>{"1"});
    EXPECT_EQ(listener->others, std::vector<std::string>{"2"});
}

TEST_F(NoticesTest, NotificationsOfThePlatformArriveInTheNextFrames) {
    center().AddObserver({listener.get(), &Listener::Hear}, "A");
    SendNotification("A", "before the game listens");
    KVOSDK::TolmMessageHandler::Create();
    Frame::Step(0.1);
    SendNotification("A", "later");
    EXPECT_TRUE(listener->heard.empty());
    for (int i = 0; i < 2; ++i) Frame::Step(0.1);
    EXPECT_EQ(listener->heard, (std::vector<std::string>{"before the game listens", "later"}));
}
