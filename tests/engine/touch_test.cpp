// Tests touch input: presses, drags that another part takes over, lists, text fields, and the signals for the board.
#include <SDL.h>
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/draw/drawing.h"
#include "engine/scene/frame.h"
#include "engine/scene/pool.h"
#include "engine/ui/controls.h"
#include "engine/ui/text_field.h"
#include "support/screens.h"
#include "support/texts.h"
#include "support/thumb.h"

namespace {
// One world unit is one pixel; the middle of the screen is the origin.
class Fingers : public testing::Test {
protected:
    void SetUp() override {
        auto* eye = Scene::Add("eye")->Add<Camera>();
        eye->size = Drawing::screen.y / 2;
        listener = Scene::Add("listener")->Add<TouchPart>();
    }
    void TearDown() override { Touch::CancelAll(); }
    static Vec2 At(float x, float y) { return Drawing::screen * 0.5 + Vec2{x, y}; }
    static void Tap(int finger, Vec2 at) {
        Touch::Down(finger, at);
        Touch::Up(finger, at);
    }
    void Expect(const std::string& want) { EXPECT_EQ(std::exchange(heard, {}), want); }
    // Adds the button's clicks to `heard`, as its name and the finger's number.
    void Listen(Button& b, const std::string& name) {
        b.OnClick.Connect(listener,
                          [this, name](int finger) { heard += "click " + name + std::to_string(finger) + ";"; });
    }

    TouchPart* listener = nullptr;
    std::string heard;
};

// A vertical list of five rows, which are buttons.
constexpr const char* kList =
    R"({"Box": {"size": [400, 300], "clips": true}, "ScrollView": {"content": "#content"}, "children": {
    "#content": {"Box": {"low": [0, 1], "high": [1, 1], "pivot": [0.5, 1], "size": [0, 0]}, "Column": {"stretch": true},
        "FitContent": {"width": false}, "children": {
            "0": {"Box": {"size": [400, 100]}, "Button": {"face": "."}}, "1": {"Box": {"size": [400, 100]}, "Button": {}},
            "2": {"Box": {"size": [400, 100]}, "Button": {}}, "3": {"Box": {"size": [400, 100]}, "Button": {}},
            "4": {"Box": {"size": [400, 600]}, "Button": {}}}}}})";
// A vertical list that contains a horizontal one.
constexpr const char* kRowInList = R"({"Box": {"size": [400, 300]}, "ScrollView": {"content": "#down"}, "children": {
    "#down": {"Box": {"size": [400, 900]}, "children": {
        "row": {"Box": {"size": [400, 900]}, "ScrollView": {"content": "#across", "horizontal": true, "vertical": false},
            "children": {"#across": {"Box": {"size": [900, 900]}}}}}}}})";
}  // namespace

TEST_F(Fingers, AListScrollsUntilAButtonClaimsTheDrag) {
    Shown w(kList);
    auto& list = *w.root->Get<ScrollView>();
    Box& content = w["#content"];
    std::vector<Button*> buttons;
    for (const char* name : {"0", "1", "2"}) {
        buttons.push_back(w[name].Owner()->Get<Button>());
        Listen(*buttons.back(), name);
    }
    const Vec2 first = At(0, 100), second = At(0, 0), above = At(0, 200);
    EXPECT_EQ(list.Position(), (Vec2{0, 1}));
    Tap(0, first);
    Expect("click 00;");
    list.by_hand = false;
    Touch::Down(0, first);
    Tap(1, second);
    Touch::Up(0, second);  // Lifted outside the pressed button: no click.
    Expect("click 11;");
    Touch::Down(0, second);
    Touch::Move(0, second + Vec2{0, 40});
    Touch::Up(0, second);  // Still a click, since the list can't be dragged.
    Expect("click 10;");
    EXPECT_EQ(content.At().y, 0);
    list.by_hand = true;
    Tap(0, above);
    Expect("");
    EXPECT_FALSE(Touch::Hit(above));

    // A drag scrolls the list, which then slows down gradually. A second finger doesn't scroll, and nothing is clicked.
    Touch::Down(0, first);
    for (int i = 1; i <= 10; ++i) {
        Touch::Move(0, first + Vec2{0, static_cast<float>(i) * 10});
        Frame::Step(0.016);
    }
    const float held = content.At().y;
    EXPECT_NEAR(held, 90, 10.1);
    Touch::Down(1, second);
    Touch::Move(1, second + Vec2{0, 60});
    EXPECT_EQ(content.At().y, held);
    Touch::Up(1, second + Vec2{0, 60});
    heard.clear();
    Touch::Up(0, first + Vec2{0, 100});
    Expect("");
    for (int i = 0; i < 30; ++i) Frame::Step(0.016);
    EXPECT_GT(content.At().y, held + 50);
    list.SetPosition({0, 0});
    EXPECT_NEAR(content.At().y, 700, 0.01);
    content.SetAt({0, 900});  // Beyond the end: springs back.
    for (int i = 0; i < 200; ++i) Frame::Step(0.016);
    EXPECT_NEAR(content.At().y, 700, 0.01);
    list.SetPosition({0, 1});

    // A button that can be dragged out sideways takes over the drag, and the list stops.
    buttons[0]->OnDrag.Connect(listener, [this](int) { heard += "out;"; });
    buttons[0]->drag_direction = {1, 0};
    buttons[0]->drag_threshold = 30;
    Touch::Down(0, first);
    Touch::Move(0, first + Vec2{0, 20});
    Touch::Move(0, first + Vec2{40, 20});
    Touch::Move(0, first + Vec2{40, 90});
    Expect("out;");
    EXPECT_EQ(content.At().y, 20);
    Touch::Up(0, first + Vec2{0, 20});
    Expect("");
}

// After a tap, a careful button at the same place ignores further taps for 0.4 s, or for 1.2 s if it has just appeared.
// Otherwise, players could pay by mistake.
TEST_F(Fingers, QuickTapsDoNotPressCarefulButtonsThatJustAppeared) {
    Shown w(R"({"Box": {"size": [900, 900]}, "children": {
        "opens": {"Box": {"size": [300, 300]}, "Button": {}},
        "pays": {"on": false, "Box": {"size": [300, 300]}, "Button": {"careful": true}}}})");
    auto& opens = *w["opens"].Owner()->Get<Button>();
    auto& pays = *w["pays"].Owner()->Get<Button>();
    opens.OnClick.Connect(listener, [&] { pays.Owner()->SetActive(true); });
    Listen(pays, "pays");
    const auto tap_after = [](double seconds, Vec2 at) {
        for (double past = 0; past < seconds - 1e-6; past += 0.1) Frame::Step(0.1);
        Tap(0, at);
    };
    const auto clicks = [&] { return heard.size() / std::string("click pays0;").size(); };
    const struct {
        // `gaps`: seconds before each further tap. `aside`: their distance from the first tap.
        std::vector<double> gaps;
        Vec2 aside;
        std::size_t clicks;
    } kTaps[] = {
        {{0.1}, {}, 0},
        {{1.1}, {}, 0},
        {{1.1}, {20, 20}, 0},
        {{1.4}, {}, 1},
        {{0.5}, {90, 0}, 1},
        {{0.6, 0.6}, {}, 0},
        // Only the last two taps press the button.
        {{0.5, 0.5, 0.5, 0.5}, {}, 2},
        {{1.4, 0.2}, {}, 1},
        {{2.5, 0.5}, {}, 2},
    };
    for (const auto& [gaps, aside, want] : kTaps) {
        pays.Owner()->SetActive(false);
        tap_after(3, At(0, 0));
        for (const double gap : gaps) tap_after(gap, At(0, 0) + aside);
        EXPECT_EQ(clicks(), want) << gaps.front() << " s, " << gaps.size() << " taps";
        heard.clear();
    }
    Touch::Changed(pays);  // As if the price had risen.
    tap_after(0.5, At(0, 0));
    EXPECT_EQ(clicks(), 0U);
    pays.Owner()->SetActive(false);
    tap_after(3, At(0, 0));
    pays.Owner()->SetActive(false);
    for (int i = 0; i < 5; ++i) Frame::Step(0.1);
    pays.Owner()->SetActive(true);  // The button appears late, just before the next tap.
    Tap(0, At(0, 0));
    EXPECT_EQ(clicks(), 0U);
}

// Some screens report one thumb as two fingers.
TEST_F(Fingers, OneThumbReportedAsTwoFingersClicksOnlyOnce) {
    Shown w(R"({"Box": {"size": [900, 900]}, "TouchArea": {}, "children": {
        "pays": {"Box": {"size": [300, 100]}, "Button": {"careful": true}},
        "next": {"Box": {"size": [300, 100], "at": [0, 110]}, "Button": {"careful": true}}}})");
    for (const char* name : {"pays", "next"}) Listen(*w[name].Owner()->Get<Button>(), name);
    const struct {
        Vec2 first, second;
        const char* heard;
    } kThumbs[] = {
        {At(0, 0), At(20, 10), "click pays0;"},
        {At(-100, 0), At(100, 0), "click pays0;"},
        {At(0, 40), At(0, 70), "click pays0;"},
        {At(0, -90), At(0, -40), "click pays1;"},  // The first finger is beside the button.
    };
    for (const auto& [first, second, want] : kThumbs) {
        for (int i = 0; i < 30; ++i) Frame::Step(0.1);
        Touch::Down(0, first);
        Touch::Down(1, second);
        Frame::Step(0.05);
        Touch::Up(0, first);
        Touch::Up(1, second);
        Expect(want);
    }
}

TEST_F(Fingers, CarefulButtonsCanBePressedSoonAfterScrolling) {
    Shown w(kList);
    for (const char* row : {"0", "1"}) {
        auto& price = *w[row].Owner()->Get<Button>();
        price.careful = true;
        Listen(price, "pays");
    }
    Tap(0, At(0, 0));
    Frame::Step(0.1);
    heard.clear();
    Touch::Down(0, At(0, 0));
    for (int i = 1; i <= 10; ++i) {
        Touch::Move(0, At(0, static_cast<float>(i) * 10));
        Frame::Step(0.1);
    }
    Frame::Step(0.1);  // The finger rests, so the list stops, too.
    Touch::Up(0, At(0, 100));
    Frame::Step(0.3);
    Tap(0, At(0, 100));
    Expect("click pays0;");

    Frame::Step(0.5);
    Touch::Wheel(At(0, 100), 1);
    for (int i = 0; i < 3; ++i) Frame::Step(0.1);
    Tap(0, At(0, 100));
    Expect("click pays0;");
    Frame::Step(0.1);
    Touch::Wheel(At(0, 100), -1);
    for (int i = 0; i < 2; ++i) Frame::Step(0.1);
    Tap(0, At(0, 100));
    // Ignored: less than 0.4 s have passed since the last tap, although the wheel has scrolled the list.
    Expect("");
}

TEST_F(Fingers, ATapMayMoveMorePixelsOnADenseScreen) {
    Shown w(kList);
    Listen(*w["1"].Owner()->Get<Button>(), "1");
    const auto tremble = [] {
        Touch::Down(0, At(0, 0));
        Touch::Move(0, At(0, 14));
        Touch::Up(0, At(0, 14));
    };
    tremble();
    Expect("");
    Touch::dots_per_inch = 400;
    tremble();
    Touch::dots_per_inch = 200;
    Expect("click 10;");
}

TEST_F(Fingers, ATapOnAScrollingListStopsItAndClicksNothing) {
    Shown w(kList);
    const auto fling = [] {
        Touch::Down(0, At(0, 0));
        for (float y = 20; y <= 100; y += 20) {
            Touch::Move(0, At(0, y));
            Frame::Step(0.016);
        }
        Touch::Up(0, At(0, 100));
        Frame::Step(0.016);
    };
    Listen(*w["4"].Owner()->Get<Button>(), "4");
    fling();
    const float there = w["#content"].At().y;
    Tap(0, At(0, -140));
    for (int i = 0; i < 10; ++i) Frame::Step(0.016);
    Expect("");
    EXPECT_EQ(w["#content"].At().y, there);
    w["#content"].SetAt({0, 300});
    Tap(0, At(0, -140));
    Expect("click 40;");

    const auto click_after_turns = [&](double seconds) {
        w["#content"].SetAt({0, 200});
        for (int turn = 0; turn < 3; ++turn) Touch::Wheel(At(0, 0), -1);
        for (double past = 0; past < seconds; past += 0.016) Frame::Step(0.016);
        Tap(0, At(0, -140));
    };
    click_after_turns(0.03);
    Expect("");
    click_after_turns(0.2);
    Expect("click 40;");
}

TEST_F(Fingers, InNestedListsTheFirstMovementDecidesWhichOneScrolls) {
    Shown w(kRowInList);
    const auto moved = [&](Vec2 first, Vec2 then) {
        const Vec2 down = w["#down"].At(), across = w["#across"].At();
        Touch::Down(0, At(0, 0));
        Touch::Move(0, At(0, 0) + first);
        Touch::Move(0, At(0, 0) + first + then);
        Touch::Up(0, At(0, 0) + first + then);
        return Vec2{w["#across"].At().x - across.x, w["#down"].At().y - down.y};
    };
    EXPECT_EQ(moved({5, 20}, {90, 10}), (Vec2{0, 30}));
    EXPECT_EQ(moved({-20, 5}, {-10, 90}), (Vec2{-30, 0}));
}

// Up and down, the wheel scrolls the outer list, unless only the inner one can move.
TEST_F(Fingers, InNestedListsTheWheelScrollsTheOuterOneIfPossible) {
    Shown w(kRowInList);
    const auto moved = [&](float up, float right) {
        const Vec2 down = w["#down"].At(), across = w["#across"].At();
        Touch::Wheel(At(0, 0), up, right);
        Frame::Step(0.1);
        return std::pair(w["#across"].At().x != across.x, w["#down"].At().y != down.y);
    };
    EXPECT_EQ(moved(1, 0), std::pair(false, true));
    for (int i = 0; i < 9; ++i) Frame::Step(0.1);
    EXPECT_EQ(moved(0.1F, 0.5F), std::pair(true, false)) << "of a touchpad";
    w["#down"].SetSize({400, 300});
    for (int i = 0; i < 9; ++i) Frame::Step(0.1);
    EXPECT_EQ(moved(-1, 0), std::pair(true, false)) << "there is nothing above or below";
}

TEST_F(Fingers, ScrollDistanceDependsOnlyOnHowFarTheWheelIsTurned) {
    const struct {
        float turn;
        int turns;
        double frame;
    } kWheels[] = {{1, 3, 0.016}, {0.05F, 60, 0.016}, {1, 3, 0.1}, {3, 1, 0.1}};
    for (const auto& [turn, turns, frame] : kWheels) {
        SCOPED_TRACE(testing::Message() << turns << " of " << turn << ", frames of " << frame);
        Shown w(kList);
        const auto& list = *w.root->Get<ScrollView>();
        const auto rest = [&, frame = frame](double seconds) {
            for (double past = 0; past < seconds; past += frame) Frame::Step(frame);
        };
        for (int i = 0; i < turns; ++i) {
            Touch::Wheel(At(0, 0), -turn);
            Frame::Step(frame);
        }
        rest(0.4);
        EXPECT_NEAR(w["#content"].At().y, 480, 1);
        for (int i = 0; i < 50; ++i) Touch::Wheel(At(0, 0), -1);
        for (int i = 0; i < 30; ++i) {
            Frame::Step(frame);
            EXPECT_GE(list.Position().y, -1e-4F) << "beyond its end";
        }
        EXPECT_NEAR(list.Position().y, 0, 1e-4F);
        Touch::Wheel(At(0, 0), 1);  // Turns the wheel back at once.
        rest(0.4);
        EXPECT_NEAR(w["#content"].At().y, 700 - 160, 1);
    }
}

TEST_F(Fingers, TurningTheWheelUpOrLeftScrollsTowardsTheStart) {
    const struct {
        bool across;
        Vec2 turns, moved;  // `turns`: notches to the right and up. `moved`: direction of the content.
    } kTurns[] = {{false, {0, 1}, {0, -1}},
                  {false, {-1, 0}, {}},
                  {true, {0, 1}, {1, 0}},
                  {true, {0.25F, 0}, {-1, 0}},
                  {true, {-0.25F, 0.1F}, {1, 0}}};
    for (const auto& [across, turns, moved] : kTurns) {
        Shown w(R"({"Box": {"size": [400, 300]}, "ScrollView": {"content": "#all"},
            "children": {"#all": {"Box": {"size": [900, 900]}}}})");
        auto& list = *w.root->Get<ScrollView>();
        list.horizontal = across;
        list.vertical = !across;
        const Vec2 before = w["#all"].At();
        Touch::Wheel(At(0, 0), turns.y, turns.x);
        Frame::Step(0.016);
        const Vec2 went = w["#all"].At() - before;
        const auto sign = [](float x) { return static_cast<float>((x > 0) - (x < 0)); };
        EXPECT_EQ((Vec2{sign(went.x), sign(went.y)}), moved) << across << ", " << turns.x << " " << turns.y;
    }
}

TEST_F(Fingers, AListCanBeDraggedByADisabledButton) {
    Shown w(kList);
    w["1"].interactive = false;
    Touch::Down(0, At(0, 0));
    Touch::Move(0, At(0, 50));
    Touch::Up(0, At(0, 50));
    EXPECT_GT(w["#content"].At().y, 0);
}

TEST_F(Fingers, CodeCanScrollAListToOrBeyondItsEnd) {
    Shown w(kList);
    auto& list = *w.root->Get<ScrollView>();
    Box& content = w["#content"];
    content.Owner()->AddChild(Templates::Copy(*w["4"].Owner()));
    // Windows can be this flat while they pop up.
    w.root->SetScale({1, 1, 0});
    // The end of the list, including the row that was added just now.
    list.SetPosition({0, 0});
    EXPECT_NEAR(content.At().y, 1300, 0.01);
    EXPECT_EQ(list.Position(), (Vec2{0, 0}));

    list.by_hand = false;
    content.SetAt({0, 1500});  // Beyond the end, but doesn't spring back.
    Touch::Down(0, At(0, 0));
    Touch::Move(0, At(0, 50));
    for (int i = 0; i < 5; ++i) Frame::Step(0.016);
    EXPECT_EQ(content.At().y, 1500);
}

TEST_F(Fingers, BoxesCanBlockOrIgnoreTouchesAndBeDestroyedByHandlers) {
    Shown w(kList);
    auto& button = *w["1"].Owner()->Get<Button>();
    Listen(button, "1");
    const Vec2 at = At(0, 0);
    w.box().interactive = false;
    Tap(0, at);
    Expect("");
    EXPECT_TRUE(Touch::Hit(at));
    w.box().interactive = true;
    w.box().catches = false;
    EXPECT_FALSE(Touch::Hit(at));
    w.box().catches = true;
    Touch::Down(0, at);
    Touch::Cancel(0);
    Touch::Up(0, at);
    Expect("");
    button.OnDown.Connect(listener, [&](int) { w.root->Destroy(); });
    Touch::Down(0, at);
    ObjectDeleter::EndFrame();
    Touch::Move(0, At(0, 40));
    Touch::Up(0, at);
    Expect("");
}

TEST_F(Fingers, AButtonIsNotifiedOnceEachTimeTheFingerLeavesIt) {
    Shown w(R"({"Box": {}, "Button": {}})");
    auto& button = *w.root->Get<Button>();
    Listen(button, "");
    button.OnLeave.Connect(listener, [this] { heard += "leave;"; });
    Touch::Down(0, At(0, 0));
    for (const float x : {60.0F, 70.0F, 0.0F, 80.0F, 0.0F}) Touch::Move(0, At(x, 0));
    Touch::Up(0, At(0, 0));
    Expect("leave;leave;click 0;");
}

TEST_F(Fingers, ATapJustBesideAButtonOnTheSamePanelPressesIt) {
    Shown w(R"({"Box": {}, "children": {
        "behind": {"Box": {"size": [900, 900]}, "Button": {}},
        "panel": {"Box": {"size": [400, 200]}, "TouchArea": {}, "children": {
            "a": {"Box": {"size": [40, 40]}, "Button": {}}, "b": {"Box": {"size": [40, 40], "at": [50, 0]}, "Button": {}},
            "edge": {"Box": {"size": [40, 40], "at": [0, 80]}, "Button": {}}}}}})");
    for (const char* name : {"behind", "a", "b", "edge"}) Listen(*w[name].Owner()->Get<Button>(), name);
    const struct {
        Vec2 at;
        const char* want;
    } kTaps[] = {{{-30, 0}, "click a0;"},     {{21, 0}, "click a0;"}, {{29, 0}, "click b0;"},
                 {{0, 55}, "click edge0;"},   {{-50, 0}, ""},         {{0, -95}, ""},
                 {{0, 105}, "click behind0;"}};
    for (const auto& [at, want] : kTaps) {
        Tap(0, At(at.x, at.y));
        Expect(want);
    }
    Touch::Down(0, At(-30, 0));
    Touch::Move(0, At(-30, 60));
    Touch::Up(0, At(-30, 0));  // A drag, not a tap.
    Expect("");
    // A tap on a button that can't be pressed doesn't press the button beside it.
    w["a"].interactive = false;
    Tap(0, At(19, 0));
    Expect("");
}

TEST_F(Fingers, HiddenPanelsReceiveNoTouches) {
    Shown w(R"({"Box": {}, "Canvas": {}, "children": {"panel": {"Box": {}, "TouchArea": {}}}})");
    const auto hit = [] { return Touch::Hit(At(0, 0)) != nullptr; };
    w.root->Get<Canvas>()->SetShown(false);
    EXPECT_FALSE(hit());
    w.root->Get<Canvas>()->SetShown(true);
    EXPECT_TRUE(hit());
    w["panel"].Owner()->SetScale({1, 1, 0});  // Still visible: only the depth is 0.
    EXPECT_TRUE(hit());
    EXPECT_FALSE(Touch::Hit(At(60, 0)));
    w["panel"].Owner()->SetScale({0, 0, 1});
    EXPECT_FALSE(hit());
}

TEST_F(Fingers, TouchesOnTheBoardHitThePanelDrawnInFront) {
    constexpr const char* kPiece = R"({"SortingGroup": {}, "Box": {}, "TouchArea": {}, "children": {
        "panel": {"Box": {}, "Canvas": {"leaves": true}, "TouchArea": {}}}})";
    Shown left(kPiece), right(kPiece);
    const auto hit = [] { return Touch::Hit(At(0, 0))->Owner()->Parent(); };
    left.root->Get<SortingGroup>()->SetSortingOrder(-32500);
    right.root->Get<SortingGroup>()->SetSortingOrder(-32400);
    right["panel"].Owner()->Get<Canvas>()->SetSortingOrder(-32000);
    left["panel"].Owner()->Get<Canvas>()->SetSortingOrder(-31000);
    EXPECT_EQ(hit(), &*left.root);
    right["panel"].Owner()->Get<Canvas>()->SetSortingOrder(-30000);
    EXPECT_EQ(hit(), &*right.root);
}

TEST_F(Fingers, TouchesHitTheFrontmostObject) {
    Shown back(R"({"Box": {}, "TouchArea": {}})"), front(R"({"Box": {}, "TouchArea": {}})");
    back.root->SetLayer(3);
    front.root->SetPosition({0, 0, -1});
    const auto hit = [&] { return Touch::Hit(At(0, 0))->Owner(); };
    EXPECT_EQ(hit(), &*front.root);
    // This camera shows only layer 3, in front of everything else.
    auto* above = Scene::Add("above")->Add<Camera>();
    above->size = Drawing::screen.y / 2;
    above->mask = 1 << 3;
    above->depth = 5;
    EXPECT_EQ(hit(), &*back.root);
    EXPECT_FALSE(Touch::Hit(At(0, 0), 1 << 7));
}

TEST_F(Fingers, TheBoardReceivesDownHeldUpAndTapSignals) {
    Shown w(R"({"Box": {"size": [100, 100]}, "TouchArea": {}})");
    const auto note = [this](const char* what) {
        return [this, what](const Finger& f) {
            heard += what + std::to_string(f.id) + (f.began_over_ui ? "u" : "") + (f.over_ui ? "U" : "") + " ";
        };
    };
    const Connection down = Touch::OnDown.Connect(listener, note("down")),
                     held = Touch::OnHeld.Connect(listener, note("held"));
    const Connection up = Touch::OnUp.Connect(listener, note("up")), tap = Touch::OnTap.Connect(listener, note("tap"));
    Touch::Down(0, At(200, 0));
    w.root->SetPosition({200, 0});
    Touch::Step(0.1);
    w.root->SetPosition({});
    Touch::Down(1, At(0, 0));
    Touch::Step(0.1);
    Expect("down0 held0U down1uU held0 held1uU ");
    EXPECT_EQ(Touch::Fingers().size(), 2U);
    Touch::Up(0, At(200, 3));
    Expect("up0 tap0 ");
    Touch::Move(1, At(200, 0));
    Touch::Up(1, At(200, 0));  // Moved too far for a tap.
    Expect("up1u ");

    // Quick taps in a row are counted. While a finger is down, its age and movement are known.
    Tap(0, At(200, 0));
    Touch::Step(0.1);
    Touch::Down(0, At(202, 0));
    Touch::Step(0.1);
    Touch::Move(0, At(206, 3));
    Touch::Step(0.1);
    const Finger& f = *Touch::Find(0);
    EXPECT_NEAR(f.age, 0.1, 1e-9) << "the first frame was over when it came";
    EXPECT_EQ(f.moved, (Vec2{4, 3}));
    Touch::dots_per_inch = 400;
    EXPECT_EQ(f.Swipe(), 2.5F);
    Touch::dots_per_inch = 200;
    int taps = 0;
    const Connection count = Touch::OnTap.Connect(listener, [&](const Finger& f) { taps = f.taps; });
    Touch::Up(0, At(206, 3));
    EXPECT_EQ(taps, 3);
    heard.clear();

    // The layers that count as interface can be changed, and touch input can be switched off.
    Touch::ui_layers = 0;
    Touch::Down(0, At(0, 0));
    Expect("down0 ");
    Touch::ui_layers = ~0U;
    Touch::SetOn(false);
    Expect("up0 ");
    Touch::Down(0, At(200, 0));
    Touch::SetOn(true);
    Expect("");
}

// Some systems report touches only between frames. Even if frames are long, a short touch must count as a tap.
TEST_F(Fingers, ShortTouchesCountAsTapsEvenIfFramesAreLong) {
    int taps = 0;
    const Connection count = Touch::OnTap.Connect(listener, [&](const Finger& f) { taps = f.taps; });
    // `changes`: when the finger comes down, is lifted, comes down again and so on, in seconds.
    const auto taps_of = [&](const std::vector<double>& changes, double frame) {
        taps = 0;
        for (const double pause : {0.1, 5.0}) Frame::Step(pause);
        bool down = false;
        for (std::size_t told = 0, frames = 0; told < changes.size(); ++frames, Frame::Step(frame))
            for (; told < changes.size() && changes[told] <= static_cast<double>(frames) * frame; ++told)
                if (down = !down; down) Thumb::Down(0, At(200, 0));
                else Thumb::Up(0);
        return taps;
    };
    for (const double frame : {1 / 60.0, 0.1, 0.22, 0.5, 1.0})
        for (double at = 0; at < frame; at += frame / 8) {
            SCOPED_TRACE(testing::Message() << at << " s into a frame of " << frame);
            EXPECT_EQ(taps_of({at, at + 0.25}, frame), 1);
            EXPECT_EQ(taps_of({at, at + 0.1, at + 0.3, at + 0.4}, frame), 2);
            EXPECT_EQ(taps_of({at, at + 0.45 + 2 * frame}, frame), 0) << "she rests her finger";
        }
}

TEST_F(Fingers, EventsOfSeveralFingersAreTrackedSeparately) {
    std::string down;
    const Connection count = Touch::OnDown.Connect(listener, [&](const Finger& f) { down += std::to_string(f.id); });
    for (const int finger : {3, 0, 5}) Thumb::Down(finger, At(static_cast<float>(finger) * 50, 0));
    Thumb::Up(0, At(0, 0));
    Thumb::Down(1, At(20, 0));
    EXPECT_EQ(down, "0121") << "by the smallest number that is free";
    EXPECT_NEAR(Touch::Find(2)->at.x, At(250, 0).x, 0.01F);
    Thumb::Move(5, At(260, 30));
    EXPECT_NEAR(Touch::Find(2)->at.y, At(0, 30).y, 0.01F);

    // The game was paused while fingers were on the screen: their later events are ignored.
    Touch::CancelAll();
    Thumb::Down(7, At(0, 0));
    Thumb::Move(3, At(90, 90));
    Thumb::Up(3, At(90, 90));
    EXPECT_NEAR(Touch::Find(0)->at.x, At(0, 0).x, 0.01F);
    EXPECT_EQ(Touch::Fingers().size(), 1U);
}

TEST_F(Fingers, TheMouseCountsAsAFingerWhileItsButtonIsDown) {
    const auto mouse = [](Uint32 type, Vec2 at) {
        const int x = static_cast<int>(at.x), y = static_cast<int>(Drawing::screen.y - at.y);
        SDL_Event event{};
        event.type = type;
        if (type == SDL_MOUSEMOTION) event.motion.x = x, event.motion.y = y;
        else event.button.button = SDL_BUTTON_LEFT, event.button.x = x, event.button.y = y;
        Touch::HandleEvent(event);
    };
    Thumb::Down(4, At(0, 0));
    mouse(SDL_MOUSEMOTION, At(90, 90));
    EXPECT_NEAR(Touch::Find(0)->at.x, At(0, 0).x, 0.01F) << "it only passes by";

    mouse(SDL_MOUSEBUTTONDOWN, At(90, 90));
    mouse(SDL_MOUSEMOTION, At(120, 90));
    ASSERT_EQ(Touch::Fingers().size(), 2U);
    EXPECT_TRUE(Touch::Find(1)->is_mouse && !Touch::Find(0)->is_mouse);
    EXPECT_EQ(Touch::Find(1)->at, At(120, 90));
    for (const auto& [at, is_on_screen] : {std::pair(At(0, 0), true), {{0, 1}, true}, {{-9, 90}, false}}) {
        mouse(SDL_MOUSEMOTION, at);
        EXPECT_EQ(Touch::Find(1)->IsOnScreen(), is_on_screen) << at.x;
    }

    mouse(SDL_MOUSEBUTTONUP, {-9, 90});
    EXPECT_NEAR(Touch::Find(0)->at.x, At(0, 0).x, 0.01F);
    EXPECT_FALSE(Touch::Find(1));
}

TEST_F(Fingers, IdleTimeCountsFromTheLastTouch) {
    Tap(0, At(0, 0));
    Frame::Step(0.25);
    Frame::Step(0.5);
    EXPECT_NEAR(Touch::IdleSeconds(), 0.75, 1e-6);
    Touch::Down(0, At(0, 0));
    Frame::Step(0.5);
    EXPECT_EQ(Touch::IdleSeconds(), 0);
}

// One frame counts as at most 0.1 s for the game, while the fingers move in real time.
TEST_F(Fingers, SwipeSpeedDoesNotDependOnFrameTime) {
    Vec2 speed;
    const Connection up = Touch::OnUp.Connect(listener, [&](const Finger& f) { speed = f.speed; });
    const auto swipe = [&](int moves_a_frame, double rests = 0) {  // 250 pixels in 250 ms.
        Thumb::ahead = 0;
        Thumb::Down(0, At(0, 0));
        for (int i = 1; i <= 25; ++i) {
            Thumb::ahead += 0.01;
            Thumb::Move(0, At(static_cast<float>(i) * 10, 0));
            if (i % moves_a_frame > 0) continue;
            const double cut = std::min(0.01 * moves_a_frame, 0.1);
            Frame::Step(cut);
            Thumb::ahead -= cut;
        }
        Thumb::ahead += rests;
        Thumb::Up(0, At(250, 0));
        Thumb::ahead = 0;
        return speed.x;
    };
    for (const int moves : {1, 5, 20, 25, 100}) EXPECT_NEAR(swipe(moves), 1000, 100) << moves;
    EXPECT_EQ(swipe(1, 0.2), 0) << "it rested before";
}

TEST_F(Fingers, PinchAndWheelBothChangeTheZoomRatio) {
    Touch::Down(0, At(-100, 0));
    Touch::Down(1, At(100, 0));
    Touch::Step(0.016);
    EXPECT_EQ(Touch::Pinch(Touch::Fingers()), 1);
    Touch::Move(0, At(-200, 0));
    Touch::Move(1, At(200, 0));
    Touch::Step(0.016);
    EXPECT_NEAR(Touch::Pinch(Touch::Fingers()), 0.5, 1e-5);
    Touch::CancelAll();
    Touch::Wheel(At(0, 0), 1);
    Touch::Step(0.016);
    EXPECT_LT(Touch::Pinch(Touch::Fingers()), 1);
    Touch::Step(0.016);
    EXPECT_EQ(Touch::Pinch(Touch::Fingers()), 1);
}

TEST_F(Fingers, AReusedButtonIgnoresAFingerPressedInItsLastUse) {
    Templates templates;
    templates.read = [](const std::string&) { return Json::parse(R"({"Box": {}, "Button": {}})"); };
    Pool pool([&] { return templates.Copy("button"); });
    auto shown = pool.Take();
    Scene::Add(shown);
    Touch::Down(0, At(0, 0));
    pool.Return(*shown);
    shown = pool.Take();
    Scene::Add(shown);
    shown->Get<Button>()->OnClick.Connect(listener, [this] { heard += "click"; });
    Touch::Up(0, At(0, 0));
    Expect("");
    Tap(0, At(0, 0));
    Expect("click");
}

TEST_F(Fingers, ALabelFindsTheLinkAtAScreenPosition) {
    LoadTexts();
    Shown w(R"({"position": [100, 0], "Box": {"size": [200, 50]}, "Label": {"text": "<link=terms>Terms</link>"}})");
    auto& label = *w.root->Get<Label>();
    ASSERT_TRUE(label.LinkAt(At(100, 0)));
    EXPECT_EQ(*label.LinkAt(At(100, 0)), "terms");
    EXPECT_FALSE(label.LinkAt(At(0, 0)));
}

TEST_F(Fingers, ATextFieldHandlesTypingSelectionAndFocus) {
    LoadTexts();
    Shown w(R"({"Box": {"size": [400, 50]}, "TextField": {"label": "text", "accepts": 1, "most": 5}, "children": {
        "text": {"Box": {"size": [400, 50]}, "Label": {"style": 7, "tags": false, "wrap": false, "align": [0, 0.5]}}}})");
    auto& field = *w.root->Get<TextField>();
    field.OnEnd.Connect(listener, [this](const std::string& text) { heard += "end " + text + ";"; });
    const auto key = [](int code, int mod = 0, Uint32 type = SDL_KEYDOWN) {
        SDL_Event e{};
        e.type = type;
        e.key.keysym.sym = code;
        e.key.keysym.mod = static_cast<Uint16>(mod);
        return Touch::HandleEvent(e);
    };
    const auto write = [](const char* text) {
        SDL_Event e{};
        e.type = SDL_TEXTINPUT;
        SDL_strlcpy(e.text.text, text, sizeof e.text.text);
        return Touch::HandleEvent(e);
    };
    EXPECT_FALSE(write("1"));
    field.SetText("42");
    Tap(0, At(0, 0));  // Sets the focus and selects the whole text.
    EXPECT_EQ(field.Selected(), "42");
    write("12");
    write("x");     // Ignored: no number.
    write("3456");  // Ignored: too long.
    write("34");
    EXPECT_EQ(field.Text(), "1234");
    key(SDLK_LEFT);
    key(SDLK_LEFT, KMOD_SHIFT);
    EXPECT_EQ(field.Selected(), "3");
    key(SDLK_BACKSPACE);
    key(SDLK_HOME);
    key(SDLK_DELETE);
    EXPECT_EQ(field.Text(), "24");
    EXPECT_EQ(w["text"].Owner()->Get<Label>()->Text(), "24");
    Tap(0, At(0, 200));
    Expect("end 24;");
    EXPECT_FALSE(Touch::Focus());

    field.OnReturn.Connect(listener, [this](const std::string& text) { heard += "return " + text + ";"; });
    field.Focus();
    key(SDLK_RETURN);
    EXPECT_EQ(Touch::Focus(), &field);
    key(SDLK_RETURN, 0, SDL_KEYUP);
    Expect("end 24;return 24;");
    key(SDLK_RETURN, 0, SDL_KEYUP);
    Expect("");
    field.Focus();
    EXPECT_TRUE(key(SDLK_ESCAPE, 0, SDL_KEYUP));
    Expect("end 24;");
    EXPECT_FALSE(key(SDLK_ESCAPE, 0, SDL_KEYUP)) << "the next one is for the window";
}
