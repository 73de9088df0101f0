// Tests how windows open, close, wait for each other and lie behind each other, and how lists are filled.
#include <gtest/gtest.h>
#include <fstream>
#include "core/content.h"
#include "engine/app/application.h"
#include "engine/system/resources.h"
#include "support/temp_folder.h"
#include "support/texts.h"
#include "support/thumb.h"
#include "support/watcher.h"
#include "ui/list.h"
#include "ui/ui_manager.h"

namespace {
std::string heard;
struct LetterModel {
    static constexpr auto kWindow = "LetterWindow";
    std::string text = "-";
};
struct NewsModel : LetterModel {
    static constexpr auto kWindow = "NewsWindow";
    static constexpr bool kQueued = true;
};

template <class Model>
class Paper : public Showing<Model, Popup> {
public:
    static void Describe(Fields<Paper>& f) {
        f.BindIfAny("lines", &Paper::lines)
            .BindIfAny("front", &Paper::front)
            .Handler("OnClickAnswer", &Paper::OnClickAnswer);
    }
    void OnShow() override {
        heard += "show:" + this->Model().text + " ";
        if (this->Model().text == "never mind") this->Close();
    }
    void OnOpened() override { heard += "opened "; }
    void OnClose() override { heard += "close "; }
    void OnClosed() override {
        heard += "closed ";
        if (next) std::exchange(next, nullptr)();
    }
    void OnClickAnswer() { heard += "answer "; }
    std::function<void()> next;
    Handle<List> lines;
    Handle<SceneObject> front;
};
using LetterWindow = Paper<LetterModel>;
const InTemplates<LetterWindow, Popup> letter("LetterWindow");
const InTemplates<Paper<NewsModel>, Popup> news("NewsWindow");

class Line : public ListItem<int> {
public:
    static void Describe(Fields<Line>&) {}
    void OnFill() override { heard += std::to_string(Item()); }
    void OnSelect(bool on) override { heard += on ? "+" : "-"; }
};
const InTemplates<Line> line("TestLine");

struct WindowTest : testing::Test {
    static constexpr const char* kWhole = R"("Box": {"low": [0, 0], "high": [1, 1], "size": [0, 0]})";
    WindowTest() {
        Drawing::screen = {1920, 1080};
        heard.clear();
        for (const char* name : {"LetterWindow", "NewsWindow"})
            Write("windows/" + std::string(name), std::string("{") + kWhole + R"(, ")" + name + R"(": {}, "children": {
                "shade": {)" + kWhole + R"(, "Button": {}},
                "panel": {"Box": {"size": [400, 400]}, "TouchArea": {}, "children": {
                    "#close": {"Box": {"size": [40, 40], "at": [150, 150]}, "Button": {}},
                    "answer": {"Box": {"size": [40, 40]}, "Button": {"OnClick": ")" +
                                                      name + R"(.OnClickAnswer"}}}},
                "lines": {"Box": {}, "Column": {}, "List": {"item": "ui/line"}},
                "front": {)" + kWhole + R"(, "WindowLayer": {"height": 30}}}})");
        Write("ui/line", R"({"Box": {}, "TestLine": {}})");
        Resources::SetFolder(folder.path);
        ContentService::SetManager(New<ContentManager>());
        UIService::SetManager(New<QvUIManager>());
        ui = UIService::Current();
        ui->OnShowWindowEvent.Connect(&*ui, [](const std::string& name) { heard += "<" + name.substr(0, 1) + " "; });
        ui->OnCloseWindowEvent.Connect(&*ui, [](const std::string& name) { heard += name.substr(0, 1) + "> "; });
    }
    ~WindowTest() override {
        Touch::CancelAll();
        Resources::SetFolder({});
    }
    void Write(const std::string& name, const std::string& json) {
        const auto file = folder.path / "templates" / (name + ".json");
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << json;
    }
    static std::string Heard() {
        auto all = std::exchange(heard, "");
        if (!all.empty() && all.back() == ' ') all.pop_back();
        return all;
    }
    static void Tap(float x, float y) {
        Thumb::Down(0, {960 + x, 540 + y});
        Thumb::Up(0, {960 + x, 540 + y});
    }
    TempFolder folder;
    Handle<QvUIManager> ui;
};

TEST_F(WindowTest, ClosesByItsButtonATapBesideItTheBackKeyOrItsName) {
    const struct {
        const char* way;
        std::function<void()> close;
    } kWays[]{{"button", [] { Tap(150, 150); }},
              {"beside", [] { Tap(-500, 0); }},
              {"back key", [] { Application::OnBack(); }},
              {"by name", [this] { ui->CloseWindow("LetterWindow"); }}};
    for (const auto& [way, close] : kWays) {
        SCOPED_TRACE(way);
        ui->ShowWindow(LetterModel{"a"});
        EXPECT_EQ(Heard(), "show:a <L");
        Wait(0.3);
        // The player can't close a window that is still opening.
        if (std::string_view(way) != "by name") close();
        Tap(0, 0);
        EXPECT_EQ(Heard(), "");
        Wait(0.1);
        EXPECT_EQ(Heard(), "opened");
        Tap(0, 0);
        EXPECT_EQ(Heard(), "answer");
        close();
        close();
        Tap(0, 0);
        EXPECT_EQ(Heard(), "close");
        Wait(0.35);
        Tap(0, 0);
        EXPECT_EQ(Heard(), "") << "the second of a quick two";
        EXPECT_TRUE(ui->IsAnyOpen());
        Wait(0.1);
        EXPECT_EQ(Heard(), "closed L>");
        EXPECT_FALSE(ui->IsAnyOpen());
        EXPECT_FALSE(Touch::Hit({960, 540}));
    }
}

TEST_F(WindowTest, CanBeClosedWhileItIsStillOpeningOrAlreadyClosing) {
    int calls = 0;
    const Later<> called = Always{[&] { ++calls; }};
    auto window = ui->ShowWindow(LetterModel{"a"});
    ui->CloseWindow("LetterWindow", called);
    ui->CloseWindow("LetterWindow", called);
    EXPECT_EQ(Heard(), "show:a <L opened close");
    Wait(0.2);
    window->CloseNow();
    EXPECT_EQ(Heard(), "closed L>");
    EXPECT_EQ(calls, 2);
    ui->CloseWindow("LetterWindow", called);
    window->CloseNow();
    EXPECT_EQ(calls, 3);
    Wait(1);
    EXPECT_EQ(Heard(), "") << "each step once";

    ui->ShowWindow(LetterModel{"b"});
    window->CloseNow();
    EXPECT_EQ(Heard(), "show:b <L opened close closed L>");
    // This window closes itself in OnShow(). It hasn't been shown before.
    ui->ShowWindow(NewsModel{{"never mind"}});
    EXPECT_EQ(Heard(), "show:never mind opened close closed N>");
    EXPECT_FALSE(ui->IsAnyOpen());
    EXPECT_FALSE(ui->ShowWindow("NoSuchWindow"));
}

TEST_F(WindowTest, NewContentReplacesTheOldUnlessTheWindowIsQueued) {
    auto letter = ui->ShowWindow(LetterModel{"a"});
    ui->ShowWindow(LetterModel{"b"});
    ui->ShowWindow("LetterWindow");
    EXPECT_EQ(Heard(), "show:a <L show:b show:b");
    EXPECT_EQ(ui->GetShowedModel<LetterModel>()->text, "b");
    letter->Close();
    ui->ShowWindow(LetterModel{"c"});  // The first letter is still closing.
    Heard();
    Wait(0.6);
    EXPECT_EQ(Heard(), "closed L> show:c <L");
    letter->CloseNow();
    Heard();

    const auto tell = [&](const char* text) { ui->ShowWindow(NewsModel{{text}}); };
    tell("1");
    tell("2");
    tell("3");
    auto window = ui->GetShowed<Paper<NewsModel>>();
    // A window that is opened in OnClosed() is shown before all waiting windows.
    window->next = [&] { tell("at once"); };
    window->CloseNow();
    EXPECT_EQ(Heard(), "show:1 <N opened close closed show:at once <N N>");
    window->CloseNow();
    EXPECT_EQ(Heard(), "opened close closed N> show:2 <N");
    ui->CancelWaiting();
    window->CloseNow();
    EXPECT_FALSE(ui->IsAnyOpen());
}

TEST_F(WindowTest, TheLastWindowIsInFrontAndOnlyItsShadeIsVisible) {
    const auto height = [](const Handle<Window>& w) { return Touch::CameraOf(*w->Owner())->depth; };
    const auto shaded = [&](const Handle<Window>& w) { return w->shade->Owner()->IsActive() ? w->shade->Alpha() : 0; };
    auto letter = ui->ShowWindow(LetterModel{});
    EXPECT_EQ(shaded(letter), 0);
    Wait(0.6);
    EXPECT_EQ(shaded(letter), 1);
    auto news = ui->ShowWindow(NewsModel{});
    EXPECT_LT(height(letter), height(news));
    EXPECT_EQ(shaded(letter), 1) << "it stays dark without a flash";
    Wait(0.6);
    EXPECT_EQ(shaded(letter), 0);
    EXPECT_EQ(shaded(news), 1);
    EXPECT_EQ(Touch::CameraOf(*ui->GetShowed<LetterWindow>()->front)->depth, 30);
    letter->CloseNow();
    EXPECT_EQ(shaded(news), 1);
    letter = ui->ShowWindow(LetterModel{});
    EXPECT_GT(height(letter), height(news));
    Wait(0.6);
    Application::OnBack();
    EXPECT_EQ(letter->GetState(), Window::State::Closing);
    Application::OnBack();
    EXPECT_TRUE(news->IsOpen()) << "the front one has the key until it is gone";
    Wait(0.6);
    EXPECT_EQ(shaded(news), 1);
    int asked = 0;
    ui->OnCloseQuery = Always{[&] { ++asked; }};
    news->passes_back = true;
    Application::OnBack();
    EXPECT_EQ(asked, 1);
}

TEST_F(WindowTest, FillsListsWithPooledRows) {
    const auto window = ui->ShowWindow("LetterWindow");
    auto& list = *ui->GetShowed<LetterWindow>()->lines;
    Heard();
    list.Fill<Line>({1, 2, 3});
    EXPECT_EQ(list.At<Line>(0)->Owner()->Scale().x, 0) << "they follow their window";
    Wait(1);
    EXPECT_EQ(list.At<Line>(2)->Owner()->Scale().x, 1);
    const int objects = Object::Count();
    EXPECT_EQ(Heard(), "123opened");
    list.At<Line>(1)->Select();
    EXPECT_EQ(Heard(), "-+-");
    list.Select(7);
    EXPECT_EQ(list.Selected(), 1);
    const auto first = list.At<Line>(0);
    list.Fill<Line>({4, 5, 6});
    EXPECT_FALSE(first) << "given back";
    EXPECT_EQ(list.Selected(), -1);
    EXPECT_EQ(Heard(), "456");
    EXPECT_EQ(Object::Count(), objects);
    window->CloseNow();
    EXPECT_EQ(list.Size(), 0);
}

TEST_F(WindowTest, CreatesWindowsInAdvanceAndReportsTheProgress) {
    std::string told;
    const auto ear = New<Object>();
    ui->OnProgressUpdate.Connect(&*ear, [&](const std::string& name, float part) {
        told += name.substr(0, 1) + std::to_string(std::lround(part * 100)) + " ";
    });
    ui->OnUIInited.Connect(&*ear, [&] { told += "done"; });
    ui->Init({"LetterWindow", "NoSuchWindow", "NewsWindow"});
    EXPECT_FALSE(ui->IsComplete());
    Wait(0.2);
    EXPECT_TRUE(ui->IsComplete());
    EXPECT_EQ(told, "L33 N67 N100 done");
}
}  // namespace
