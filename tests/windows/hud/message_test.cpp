// Tests messages, hint lines and the window that makes the player wait.
#include "ui/message.h"
#include <gtest/gtest.h>
#include <cstring>
#include "core/addresses.h"
#include "core/content.h"
#include "core/timer.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/system/native_stand_in.h"
#include "support/http_server.h"
#include "support/texts.h"
#include "support/thumb.h"
#include "support/watcher.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"
#include "ui/waiting.h"
#include "windows/hud/version_message.h"

namespace {
struct MessageTest : testing::Test {
    MessageTest() {
        Drawing::screen = {1920, 1080};
        LoadTexts();
        ContentService::SetManager(New<ContentManager>());
        IconService::SetManager(New<IconManager>());
        UIService::SetManager(New<QvUIManager>());
        ui = UIService::Current();
    }
    ~MessageTest() override { Touch::CancelAll(); }
    Later<> Say(const char* what) {
        return Always{[this, what] { said += what; }};
    }
    void Tap(const char* part) { ::Tap(*ui->GetShowed("MessageWindow")->Owner()->Find(part)); }
    Handle<QvUIManager> ui;
    std::string said;
};

constexpr auto kAccept = "panel/buttonsPanel/btnAccept", kCancel = "panel/buttonsPanel/btnCancel";

TEST_F(MessageTest, EachAnswerRunsItsOwnCallbacks) {
    const auto full = [this] {
        return Message{.OnAccept = Say("accept "),
                       .OnCancel = Say("cancel "),
                       .OnAcceptNow = Say("accept! "),
                       .OnCancelNow = Say("cancel! "),
                       .OnClose = Say("close "),
                       .OnClosePermanent = Say("over")};
    };
    Message hard = full(), held = full(), asked = full();
    hard.IsHardAccept = true;
    held.ProhibitClose = true;
    asked.ProhibitCloseAndAllowAccept = true;
    const struct {
        const char* name;
        Message message;
        const char* tap;  // The button to tap. Null: presses the back key.
        const char* at_once;
        const char* then;
    } kCases[] = {
        {"accepted", full(), kAccept, "accept! ", "accept over"},
        {"refused", full(), kCancel, "cancel! ", "cancel over"},
        {"closed", full(), nullptr, "", "close over"},
        {"hard, closed", hard, nullptr, "", "accept over"},
        {"hard, refused", hard, kCancel, "cancel! ", "accept cancel over"},
        {"held", held, kAccept, "accept! ", nullptr},
        {"held, by the back key", held, nullptr, "", nullptr},
        {"must be answered", asked, nullptr, "leave? ", nullptr},
        {"answered", asked, kAccept, "accept! ", "accept over"},
    };
    ui->OnCloseQuery = Say("leave? ");
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        said.clear();
        c.message.Show();
        Wait(0.6);
        c.tap ? Tap(c.tap) : Application::OnBack();
        EXPECT_EQ(std::exchange(said, ""), c.at_once);
        Wait(0.6);
        EXPECT_EQ(said, c.then ? c.then : "");
        EXPECT_EQ(ui->IsAnyOpen(), !c.then);
        if (!c.then) ui->GetTopWindow()->CloseNow();
    }
}

TEST_F(MessageTest, AMessageOpenedByACallbackKeepsItsOwnCallbacks) {
    Message{.OnAccept = Always{[this] { Message{.Text = "sure?", .OnAccept = Say("sure")}.Show(); }}}.Show();
    Message{.Text = "next", .OnAccept = Say("next")}.Show();
    Wait(0.6);
    Tap(kAccept);
    Wait(1.2);
    EXPECT_EQ(ui->GetShowedModel<Message>()->Text, "sure?");
    Tap(kAccept);
    Wait(1.2);
    EXPECT_EQ(said, "sure");
    EXPECT_EQ(ui->GetShowedModel<Message>()->Text, "next");
}

TEST_F(MessageTest, OnlyWebAndMailLinksAreOpened) {
    struct Browser : NativeStandIn {
        std::string opened;
        bool OpenUrl(const std::string& url) override {
            opened += url + " ";
            return true;
        }
    };
    const auto browser = std::make_shared<Browser>();
    Native::Use(browser);
    for (const std::string link : {"https://a.b/c", "mailto:a@b.c", "file:///etc/passwd", "javascript:x", "sh"}) {
        Message{.Text = "<link=\"" + link + "\">mmmmmmmmmmmmmmmm</link>"}.Show();
        Wait(0.6);
        Tap("panel/message");
        ui->GetTopWindow()->CloseNow();
    }
    EXPECT_EQ(browser->opened, "https://a.b/c mailto:a@b.c ");
    Native::Use(nullptr);
}

TEST_F(MessageTest, ClosesWhenItsTimerEnds) {
    const auto timer = New<TimerComponent>();
    timer->Delay = 100;
    timer->Start();
    Message{.Timer = timer, .OnAccept = Say("accept"), .OnClose = Say("late")}.Show();
    Wait(0.6);
    timer->Complete();
    Wait(0.6);
    EXPECT_EQ(said, "late");
    EXPECT_FALSE(ui->IsAnyOpen());
}

TEST_F(MessageTest, TheWaitWindowClosesOnlyWhenTheWaitingIsOver) {
    const auto shown = [&] { return ui->GetShowed("WaitWindow"); };
    Waiting{.Text = "first"}.Show();
    Waiting{.Text = "second"}.Show();
    EXPECT_EQ(ui->GetShowedModel<Waiting>()->Text, "first");
    Wait(0.6);
    Application::OnBack();
    Wait(0.6);
    EXPECT_TRUE(shown());
    Waiting::Hide();
    Waiting{}.Show();  // The first window is still closing.
    Waiting::Hide();
    Wait(1.2);
    EXPECT_FALSE(shown());

    for (int i = 0; i < 2; ++i) {  // The second time must work like the first.
        Waiting{.Timeout = 0.2}.Show();
        Wait(0.1);
        EXPECT_TRUE(shown());
        Wait(0.7);
        EXPECT_FALSE(shown());
        Waiting{.ClosesOnFocus = true}.Show();
        Wait(0.6);
        Application::OnPause(true);
        Wait(0.6);
        EXPECT_TRUE(shown());
        Application::OnPause(false);
        Wait(0.6);
        EXPECT_FALSE(shown());
    }
    Waiting{.ClosesOnFocus = true}.Show();  // Waits for the store, for example.
    Waiting{}.Show();                       // Then waits for the server.
    Wait(0.6);
    Application::OnFocus(true);
    Wait(0.6);
    EXPECT_TRUE(shown());
    Waiting::Hide();
    Wait(0.6);
    EXPECT_FALSE(shown());
}

TEST_F(MessageTest, TheVersionMessageShowsTheServerAndWhetherItResponds) {
    int status = 200;
    std::string body;
    const HttpServer server([&](const std::string&) { return HttpServer::Answer(status, body); });
    Addresses::UseServer(server.Url(""));
    const std::string address = server.Url("").substr(std::strlen("http://"));
    const std::tuple<int, std::string, std::string> cases[] = {
        {200, "OK", address},
        {200, "OK - v5 <b>Bold", address + " (v5 (b>bold)"},
        {500, "OK", address + " (" + LocalizationService::Get("window.version.server.silent") + ")"}};
    for (const auto& [answers, says, line] : cases) {
        status = answers, body = says;
        TellVersion();
        for (int i = 0; i < 500 && !ui->IsShown(Message::kWindow); ++i) {
            Wait(0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        ASSERT_TRUE(ui->IsShown(Message::kWindow));
        EXPECT_TRUE(ui->GetShowedModel<Message>()->Text.ends_with("\n" + line)) << ui->GetShowedModel<Message>()->Text;
        ui->GetTopWindow()->CloseNow();
    }
    Addresses::UseServer("");
}

TEST_F(MessageTest, ErrorLinesStayLongEnoughToReadAndThenDisappear) {
    HintLine::AddError("lost");  // Not shown: the window for such lines isn't open yet.
    auto window = ui->ShowWindow("MessageSetWindow");
    Wait(1);
    const auto lines = [&] { return window->Owner()->Parent()->Parent()->AllBelow<Label>().size(); };
    HintLine::AddError("before");
    HintLine::AddError("{0} of {1}", 2, "three");
    EXPECT_EQ(lines(), 1U);
    EXPECT_EQ(window->Owner()->Parent()->Parent()->GetBelow<Label>()->Text(), "2 of three");
    Wait(2.1);
    EXPECT_EQ(lines(), 0U);
    HintLine::AddError("A line that is as long as two takes its time to be read");
    Wait(3);
    EXPECT_EQ(lines(), 1U);
    Wait(2);
    EXPECT_EQ(lines(), 0U);
    HintLine::AddError("third");
    HintLine::ShowTutorialHint("no text");
    window->CloseNow();
    window = ui->ShowWindow("MessageSetWindow");
    EXPECT_EQ(lines(), 0U);
}

TEST_F(MessageTest, AHintLineStaysOnTheScreenWhereverThePlayerTouches) {
    const auto window = ui->ShowWindow("MessageSetWindow");
    Wait(1);
    for (const float x : {5.0F, 1915.0F}) {
        Thumb::Down(0, {x, 500});
        Thumb::Up(0);
        HintLine::AddError("Three make one <sprite name=Coins>");
        Wait(0.1);
        const auto& plate = *window->Owner()->Parent()->Parent()->GetBelow<Label>()->Owner()->Parent();
        const auto* eye = Touch::CameraOf(plate);
        EXPECT_GT(eye->ToScreen(plate.box->InWorld({0, 0}).Flat()).x, 0);
        EXPECT_LT(eye->ToScreen(plate.box->InWorld({1, 0}).Flat()).x, 1920);
    }
}

TEST_F(MessageTest, TutorialHintsAreHiddenWhileAWindowIsOpen) {
    const auto* hints = ui->ShowWindow("MessageSetWindow")->Owner()->Find("hint")->box;
    HintLine::ShowTutorialHint("no text");
    Wait(1);
    EXPECT_EQ(hints->Alpha(), 1);
    Message{.Text = "in front"}.Show();
    Wait(1);
    EXPECT_EQ(hints->Alpha(), 0);
    ui->CloseWindow(Message::kWindow);
    Wait(2);
    EXPECT_EQ(hints->Alpha(), 1);
}
}  // namespace
