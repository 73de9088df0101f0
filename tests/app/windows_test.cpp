// Every window that the game has, opened and closed in all ways, over the board. Who adds one has it tried here.
#include <gtest/gtest.h>
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/scene/tween.h"
#include "engine/system/resources.h"
#include "support/opened_game.h"
#include "support/texts.h"

namespace {
struct EveryWindow : testing::Test {
    EveryWindow() {
        Drawing::screen = {1920, 1080};
        LoadTexts();
        OpenGame();
        ui = UIService::Current();
        Wait(1);
        for (const auto& file : std::filesystem::directory_iterator(Resources::Folder() / "templates" / "windows"))
            if (const auto name = file.path().stem().string(); ui->Exists(name) && !UIWindowType::IsIgnore(name))
                names.push_back(name);
    }
    ~EveryWindow() override { Touch::CancelAll(); }

    static void Wait(double seconds) {
        for (int i = 0; i < std::lround(seconds * 60); ++i) Frame::Step(1 / 60.0);
    }
    static void Tap(const SceneObject& o, Vec2 part = {0.5F, 0.5F}) {
        const auto* eye = Touch::Eye(o);
        if (!eye) return;
        const Vec2 at = eye->ToScreen(o.box->InWorld(part).Flat());
        Touch::Down(0, at);
        Touch::Up(0, at);
    }
    Handle<QvUIManager> ui;
    std::vector<std::string> names;
};

TEST_F(EveryWindow, TheBackKeyAsksWhetherToLeaveOnceNoneIsOpen) {
    const auto main_screen = ui->ShowedWindows();
    Application::OnBack();
    Wait(0.6);
    EXPECT_TRUE(ui->IsShown("MessageWindow"));
    Application::OnBack();
    Wait(0.6);
    EXPECT_EQ(ui->ShowedWindows(), main_screen);
}

TEST_F(EveryWindow, LeavesNothingBehind) {
    ASSERT_GE(names.size(), 4U);
    const auto main_screen = ui->ShowedWindows();
    const struct {
        const char* name;
        double wait;  // before it
        void (*close)(Window&);
    } kWays[] = {
        {"a tap on its cross", 0.6, [](Window& w) { w.close ? Tap(*w.close->Where()) : w.Close(); }},
        {"a tap beside it", 0.6,
         [](Window& w) {
             w.shade ? Tap(*w.shade->Where(), {0.02F, 0.5F}) : w.Close();
         }},
        {"the back key", 0.6, [](Window&) { Application::OnBack(); }},
        {"its name", 0.6, [](Window& w) { UIService::Current()->CloseWindow(w.Name()); }},
        {"its name, as it comes", 0.2, [](Window& w) { UIService::Current()->CloseWindow(w.Name()); }},
        {"force", 0.6, [](Window& w) { w.CloseNow(); }},
        {"force, at once", 0, [](Window& w) { w.CloseNow(); }},
        {"force, as it goes", 0.6,
         [](Window& w) {
             w.Close();
             Wait(0.2);
             w.CloseNow();
         }},
    };
    for (const auto& name : names) {
        int objects = 0;
        for (const auto& way : kWays) {
            SCOPED_TRACE(name + " closed by " + way.name);
            const auto window = ui->ShowWindow(name);
            ASSERT_TRUE(window);
            ASSERT_TRUE(ui->IsShown(name));
            Wait(way.wait);
            way.close(*window);
            Wait(1.2);
            // Some have steps of their own, or wait for more than the player's wish.
            for (int i = 0; i < 5 && window->IsOpen(); ++i) {
                Application::OnBack();
                Wait(1.2);
            }
            ui->CloseWindow(name);
            Wait(1.2);
            EXPECT_EQ(ui->ShowedWindows(), main_screen);
            EXPECT_FALSE(Touch::Hit({960, 500})) << "something still keeps fingers from the board";
            EXPECT_EQ(window->GetState(), Window::State::Hidden);
            ui->ForgetWaiting();
            Undertaker::EndFrame();
            if (way.name == kWays[2].name) objects = Object::Count();
        }
        EXPECT_LE(Object::Count(), objects + 2) << name << " leaves more each time";
    }
}
}  // namespace
