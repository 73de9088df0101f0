// Tests the templates that windows are built from, and how they adapt to texts and screens.
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include "engine/base/json.h"
#include "engine/scene/frame.h"
#include "engine/ui/fit_screen.h"
#include "engine/ui/label.h"
#include "support/screens.h"
#include "support/texts.h"

namespace {
class Windows : public testing::Test {
protected:
    static void SetUpTestSuite() { LoadTexts(); }
    void SetUp() override {
        templates.read = [](const std::string& name) {
            std::ifstream own("tests/pictures/" + name + ".json");
            return own ? Json::parse(own) : Json::parse(std::ifstream("resources/templates/" + name + ".json"));
        };
    }
    Templates templates;
};
}  // namespace

TEST_F(Windows, TemplatesOfTheTestPicturesLoad) {
    for (const char* scene : {"window", "text"}) EXPECT_TRUE(templates.Get(scene));
}

TEST_F(Windows, ButtonsShrinkTheirTextToFit) {
    auto* button = Scene::Add(templates.Copy("ui/button_blue"));
    auto& label = *button->Find("face/label")->Get<Label>();
    label.SetText("Buy");
    EXPECT_EQ(label.Size(), 33);
    label.SetText("Buy them all");
    EXPECT_LT(label.Size(), 33);
    EXPECT_LE(label.Placed().Bounds().Size().x, label.Owner()->box->Size().x);
}

TEST_F(Windows, LabelsMeasureTheSizeAndLinesOfTheirText) {
    auto& label = *Scene::Add(templates.Copy("ui/button_green"))->Find("face/label")->Get<Label>();
    label.SetText("Two words, no wrap");
    const float wide = label.Preferred(RichText::kEndless).size.x;
    EXPECT_EQ(label.Preferred(wide / 2).lines, 1);
    label.SetWrap(true);
    EXPECT_EQ(label.Preferred(wide * 0.7F).lines, 2);
    EXPECT_FALSE(label.Preferred(wide * 0.7F).word_broken);
    EXPECT_TRUE(label.Preferred(wide / 20).word_broken);

    label.SetLeastSize(0);
    label.SetWrap(false);
    // FittingSize() also works for a label that doesn't shrink its text itself.
    const float fitting = label.FittingSize(1);
    EXPECT_EQ(label.Size(), 33);
    EXPECT_LT(fitting, 33);
    label.SetSize(fitting);
    EXPECT_LE(label.Placed().Bounds().Size().x, label.Owner()->box->Size().x);

    EXPECT_TRUE(label.CanWrite("Зоя 5 €\n李"));
    EXPECT_FALSE(label.CanWrite("Zoë \U0001F339"));
}

TEST_F(Windows, ChangedLettersStayUntilTheTextIsLaidOutAgain) {
    auto& label = *Scene::Add(templates.Copy("ui/button_green"))->Find("face/label")->Get<Label>();
    label.SetText("Play");
    Box::LayOutAll();
    const auto bend = [&] { return label.Placed().glyphs[0].corner[0].y = 1000; };
    const auto bent = [&] { return label.Placed().glyphs[0].corner[0].y == 1000; };
    bend();
    label.Redraw();
    label.Show(2);
    Box::LayOutAll();
    EXPECT_TRUE(bent());
    label.PlaceAnew();
    EXPECT_FALSE(bent());
    bend();
    label.SetText("Stop");
    EXPECT_FALSE(bent());
    bend();
    Texts().Changed();  // As after a change of the language.
    EXPECT_FALSE(bent());
}

TEST_F(Windows, TheCanvasScalesWithTheScreen) {
    const Vec2 usual = Drawing::screen;
    auto* eye = Scene::Add("eye")->Add<Camera>();
    eye->size = 10;
    auto* root = Scene::Add("root");
    root->Add<Box>();
    auto& canvas = *root->Add<FitScreen>();
    canvas.camera = eye;
    const struct {
        // 0: scales with the width, 1: with the height, 0.5: with the geometric mean of both.
        float match;
        Vec2 screen;
        float pixels;
    } kCases[] = {{1, {2400, 1080}, 1}, {0, {960, 1080}, 0.5F}, {0.5F, {3840, 1080}, std::sqrt(2.0F)}};
    for (const auto& c : kCases) {
        Drawing::screen = c.screen;
        canvas.match = c.match;
        canvas.Fit();
        EXPECT_NEAR(canvas.PixelsPerUnit(), c.pixels, 1e-5);
        const Vec2 corner = root->box->Size() * 0.5;  // Must be in the corner of the screen.
        EXPECT_NEAR((canvas.ToScreen(corner) - c.screen).Length(), 0, 0.01);
        EXPECT_NEAR((canvas.FromScreen(c.screen) - corner).Length(), 0, 0.01);
        EXPECT_NEAR((eye->ToScreen((root->World() * Vec3(corner)).Flat()) - c.screen).Length(), 0, 0.01);
    }
    Drawing::screen = {1440, 1080};
    // A notch on a nearly square screen: the canvas must fit beside the notch.
    SafeArea::Set({90, 0, 1440, 1080});
    canvas.match = 1;
    EXPECT_NEAR(canvas.PixelsPerUnit(), 0.875, 1e-5);

    // When a device is rotated or unfolded, the game gets the new size first, and the new safe area later.
    SafeArea::Set({0, 90, 1080, 2250});
    Drawing::screen = {2340, 1080};
    canvas.Fit();
    EXPECT_NEAR(root->box->Size().y, 1080, 0.01);
    SafeArea::Set({90, 0, 2092, 1080});
    Drawing::screen = {2208, 1840};
    canvas.Fit();
    SafeArea::Set({0, 0, 2208, 1840});
    canvas.Fit();
    EXPECT_NEAR(root->box->Size().x, 1440, 0.01);
    SafeArea::Set({0, 0, 1920, 1080});
    Drawing::screen = usual;
}

TEST_F(Windows, PanelsKeepClearOfNotches) {
    Drawing::screen = {2000, 1000};
    const struct {
        Rect safe;
        float x;
    } kCases[] = {{{0, 0, 2000, 1000}, 10},   {{30, 0, 2000, 1000}, 10},   {{50, 0, 2000, 1000}, 80},
                  {{0, 0, 1950, 1000}, 80},   {{110, 0, 2000, 1000}, 100},  // A very wide notch.
                  {{60, 0, 1890, 1000}, 100}, {{0, 0, 2000, 1000}, 10}};
    const Shown shown(R"({"Box": {}, "FitScreen": {"reference": [2000, 1000]}, "children": {
        "left": {"Box": {"at": [10, 5]}, "PlaceInSafeArea": {"at": [80, 5]}},
        "right": {"Box": {"at": [-10, 5]}, "PlaceInSafeArea": {"at": [-80, 5]}}}})");
    for (const auto& c : kCases) {  // In this order, as when the device is unfolded.
        SafeArea::Set(c.safe);
        Frame::Step(0.01);
        EXPECT_EQ(shown["left"].At(), (Vec2{c.x, 5}));
        EXPECT_EQ(shown["right"].At(), (Vec2{-c.x, 5}));
    }
    Drawing::screen = {1920, 1080};
    SafeArea::Set({0, 0, 1920, 1080});
}

TEST_F(Windows, ImagesCanTakeTheSizeAndPivotOfTheirSprite) {
    auto sprite = std::make_shared<Sprite>();
    sprite->box = {-10, 0, 30, 20};
    auto* picture = Scene::Add("picture");
    picture->Add<Box>();
    auto* image = picture->Add<Image>();
    image->SetSprite(sprite);
    image->UseNativeSize();
    image->UseNativePivot();
    EXPECT_EQ(picture->box->Inside(), sprite->box);
}

TEST_F(Windows, PartsOutsideAClippingBoxAreCutOff) {
    // Measures the area of everything that was drawn anew.
    struct Seen : CountingDevice {
        std::vector<std::size_t> changed;
        Rect reach;
        void Changed(std::size_t first, std::size_t count) override {
            while (count-- > 0) changed.push_back(first++);
        }
        void Vertices(const std::vector<Vertex>& all) override {
            reach = {};
            for (const std::size_t i : std::exchange(changed, {}))
                reach = {std::min(reach.left, all[i].x), std::min(reach.bottom, all[i].y),
                         std::max(reach.right, all[i].x), std::max(reach.top, all[i].y)};
        }
    };
    Drawing::Open(std::make_unique<Seen>());
    static_cast<Seen&>(*Drawing::device).changed.clear();
    auto sprite = std::make_shared<Sprite>();
    sprite->name = "plain";
    sprite->uv = {0, 1, 1, 0};
    sprite->box = {-8, -8, 8, 8};
    Sprites::Add(sprite);
    Shown w(R"({"Box": {"size": [100, 100], "clips": true}, "children": {
        "half": {"Box": {"size": [100, 100], "at": [60, 0]}, "Image": {"sprite": "plain"}},
        "turned": {"turn": [0, 0, 30], "Box": {"size": [100, 100], "at": [0, 60]}, "Image": {"sprite": "plain"}},
        "out": {"Box": {"size": [20, 20], "at": [90, 0]}, "Image": {"sprite": "plain"}}}})");
    const auto extent = [] {
        Drawing::Frame(1920, 1080, 0);
        return static_cast<Seen&>(*Drawing::device).reach;
    };
    Rect r = extent();
    EXPECT_NEAR(r.right, 50, 0.01);
    EXPECT_NEAR(r.top, 50, 0.01);
    EXPECT_NEAR(r.left, -50, 0.01);
    // `half` and `turned` leave the visible area. Then `half` comes back, at another place.
    w["half"].SetAt({200, 0});
    w["turned"].SetAt({0, 200});
    EXPECT_EQ(extent(), Rect{});
    w["half"].SetAt({0, -80});
    r = extent();
    EXPECT_NEAR(r.top, 0, 0.01);
    EXPECT_NEAR(r.bottom, -50, 0.01);
    Sprites::Clear();
}
